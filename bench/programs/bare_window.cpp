// The peer of to_title: a window of the same size that shows one picture.
#include <SDL.h>

#include <cstdlib>

int main() {
    SDL_Rect free;
    if (SDL_Init(SDL_INIT_VIDEO) != 0 || SDL_GetDisplayUsableBounds(0, &free) != 0) return 1;
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    const int height = free.h * 9 / 10;
    SDL_Window* window = SDL_CreateWindow("Bare", 0, 0, height * 9 / 16, height, SDL_WINDOW_HIDDEN);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormat(0, 720, 1280, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_FillRect(picture, nullptr, 0x80ffc040);
    SDL_Texture* texture = SDL_CreateTextureFromSurface(renderer, picture);
    if (!texture) return 1;
    SDL_ShowWindow(window);
    SDL_RenderClear(renderer);
    SDL_RenderCopy(renderer, texture, nullptr, nullptr);
    SDL_RenderPresent(renderer);
    std::_Exit(0);
}
