#include "drive.h"

int main(int count, char** arguments) {
    return pelmora::drive::Drive(count, arguments);
}
