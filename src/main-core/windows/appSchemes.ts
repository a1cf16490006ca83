import type { Schemes } from '../../desktop-runtime/contract/schemes.ts';

export const MEDIA_SCHEME = 'tamb-media';

/** The addresses that the app answers itself. The code that owns the content provides their handlers. */
export function registerAppSchemes(schemes: Pick<Schemes, 'register'>): void {
  schemes.register([
    { name: MEDIA_SCHEME, isFetchable: true, isStreamed: true },
    { name: 'tamb-avatar' },
    { name: 'tamb-favicon' },
    { name: 'tamb-product-image' },
    { name: 'tamb-billing', isFetchable: true },
    { name: 'tamb-html-preview', isCrossOrigin: true },
    { name: 'tamb-canvas', isCrossOrigin: true },
    { name: 'tamb-mcp-app' },
    { name: 'tamb-visualization' },
    { name: 'file', mayCacheCode: true },
  ]);
}
