import { useNavigationRuntime } from '../views/NavigationProvider.tsx';
import type { Tilesets } from './createTilesets.ts';

/** For views of a window whose navigation was given `createTilesets`. */
export function useTilesets(): Tilesets {
  const { tilesets } = useNavigationRuntime();
  if (!tilesets) throw new TypeError('the navigation of this window has no tabs');
  return tilesets;
}
