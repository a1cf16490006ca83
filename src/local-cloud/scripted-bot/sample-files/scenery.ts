export interface Scene {
  width: number;
  height: number;
  /** From dawn at 0 to dusk at 1. */
  daytime: number;
}

/** A bay. Drawn, so that the repository holds nobody's photos. */
function drawScenery({ width, height, daytime }: Scene): string {
  const light = Math.sin(daytime * Math.PI);
  const colour = (hue: number, saturation: number, least: number, more: number) =>
    `hsl(${Math.round(hue)},${saturation}%,${Math.round(least + more * light)}%)`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 160 120" preserveAspectRatio="xMidYMid slice">
  <linearGradient id="sky" x2="0" y2="1">
    <stop stop-color="${colour(255 - 50 * light, 55, 32, 36)}"/><stop offset=".6" stop-color="${colour(14 + 30 * light, 80, 68, 20)}"/>
  </linearGradient>
  <rect width="160" height="120" fill="url(#sky)"/>
  <circle cx="${56 + 68 * daytime}" cy="${72 - 40 * light}" r="9" fill="#fff4d6"/>
  <rect y="72" width="160" height="48" fill="${colour(225 - 25 * light, 48, 28, 20)}"/>
  <path d="M92 82h26M104 90h34M98 99h16" stroke="#fff" stroke-opacity=".3" stroke-linecap="round"/>
  <path d="M0 48c22-10 38 4 50 16s22 14 30 22L40 120H0Z" fill="${colour(150 - 40 * light, 26, 18, 18)}"/>
  <path d="M0 84c30-8 52 8 70 20s30 14 44 16H0Z" fill="${colour(140 - 45 * light, 32, 24, 26)}"/>
</svg>`;
}

export async function paintScenery(scene: Scene, format: 'jpeg' | 'webp' = 'jpeg'): Promise<Buffer> {
  const { default: sharp } = await import('sharp');
  return sharp(Buffer.from(drawScenery(scene)))
    .removeAlpha()
    .toFormat(format, { quality: 88 })
    .toBuffer();
}
