import { useMemo } from 'react';
import { isWebAddress } from '../../../../card-formats/checks/commonFields.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { useDynamicConfig } from '../../../client/experiments/featureGates.ts';
import { useResolvedTheme } from '../../../platform/theme/useResolvedTheme.ts';
import type { MapTile } from './tiles.ts';

export interface TileSource {
  isDark: boolean;
  addressOf(tile: MapTile): string;
}

/** Null while the settings hold no address template for the appearance in use. */
export function useTileSource(config: 'orvo_bot_places_map' | 'orvo_bot_hotels_map'): TileSource | null {
  const theme = useResolvedTheme();
  const template = useDynamicConfig(config, (settings) => {
    const given = isUnknownRecord(settings) && isUnknownRecord(settings.tiles) && settings.tiles[theme];
    return isWebAddress(given) ? given : null;
  });
  return useMemo(() => {
    if (template === null) return null;
    return {
      isDark: theme === 'dark',
      addressOf: ({ zoom, x, y }) =>
        template.replaceAll('{z}', `${zoom}`).replaceAll('{x}', `${x}`).replaceAll('{y}', `${y}`),
    };
  }, [template, theme]);
}
