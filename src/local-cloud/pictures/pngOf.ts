/** Makes a PNG, as real sites and Bots do: the app draws nobody else's SVG. */
export async function pngOf(drawing: string | Buffer): Promise<Buffer> {
  const { default: sharp } = await import('sharp');
  return sharp(Buffer.from(drawing)).png().toBuffer();
}
