import { useResolvedTheme } from '../../../platform/theme/useResolvedTheme.ts';
import { type WeatherGlyphName, weatherGlyphImageOf } from '../images/weatherGlyphs.ts';

export const WeatherGlyph = ({
  glyph,
  size,
  label,
}: {
  glyph: WeatherGlyphName;
  size: number;
  label?: string | undefined;
}) => (
  <img
    src={weatherGlyphImageOf(glyph, useResolvedTheme())}
    alt={label ?? ''}
    aria-hidden={label ? undefined : true}
    width={size}
    height={size}
    draggable={false}
    data-glyph={glyph}
  />
);
