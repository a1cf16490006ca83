/** They come without types, and only the code of visualizations calls them. */
declare module 'd3';
declare module 'three';
