type Rgba = [red: number, green: number, blue: number, alpha: number];

/** Computed colours come as `rgb(20 20 20 / 0.5)`, with or without commas, or as `color(srgb 0.1 0.2 0.3 / 0.5)`. */
function readColor(text: string): Rgba | null {
  const [, space = '', body = ''] = /^(rgba?|color)\(\s*(?:srgb\s+)?(.*)\)$/.exec(text.trim()) ?? [];
  const [red, green, blue, alpha = 1] = body.split(/[\s,/]+/).map(Number);
  if (red === undefined || green === undefined || blue === undefined) return null;
  if (![red, green, blue, alpha].every(Number.isFinite)) return null;
  const scale = space === 'color' ? 255 : 1;
  return [red * scale, green * scale, blue * scale, alpha];
}

/** The colour as it looks on the ground. Null for one that can't be read. */
export function solidColor(text: string, ground: string): string | null {
  const [color, below] = [readColor(text), readColor(ground)];
  if (!color || !below) return null;
  const alpha = color[3];
  const [red, green, blue] = [0, 1, 2].map((part) =>
    Math.round(color[part]! * alpha + below[part]! * (1 - alpha)),
  );
  return `rgb(${red}, ${green}, ${blue})`;
}
