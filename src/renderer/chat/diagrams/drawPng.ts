import { invariant } from '../../../foundation/errors/invariant.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { diagramFont } from './diagramFont.ts';
import type { DiagramFont, DiagramSize } from './diagramResult.ts';
import { variablesFromPage } from './engine/palette.ts';
import { loadOtherDiagramFont } from './loadOtherDiagramFont.ts';

export interface ExportImage {
  svgDataUrl: string;
  pixelWidth: number;
  pixelHeight: number;
}

export interface ExportOptions {
  svg: string;
  size: DiagramSize;
  fontFamily: string;
  /** The app's own unless given. */
  font?: DiagramFont | undefined;
  cssVariables?: Readonly<Record<string, string>>;
  scale?: number;
}

const DEFAULT_SCALE = 2;
const LONGEST_SIDE_PX = 4_096;
const decoding = createDeadlinePolicy({ name: 'diagram-png-decode', timeoutMs: 10_000 });

export function prepareSvgForExport({
  svg,
  size,
  fontFamily,
  font: { family, source, weight } = diagramFont,
  cssVariables = {},
  scale = DEFAULT_SCALE,
}: ExportOptions): ExportImage | undefined {
  if (size.width <= 0 || size.height <= 0) return undefined;
  const parsed = new DOMParser().parseFromString(svg, 'image/svg+xml');
  const root = parsed.documentElement;
  if (root.localName !== 'svg' || parsed.querySelector('parsererror')) return undefined;

  const fitted = Math.min(scale, LONGEST_SIDE_PX / Math.max(size.width, size.height));
  const pixelWidth = Math.max(1, Math.round(size.width * fitted));
  const pixelHeight = Math.max(1, Math.round(size.height * fitted));
  root.setAttribute('width', String(pixelWidth));
  root.setAttribute('height', String(pixelHeight));
  root.style.removeProperty('max-width');
  root.style.removeProperty('height');
  for (const [name, value] of Object.entries({ 'font-family': fontFamily, ...cssVariables }))
    root.style.setProperty(name, value);

  root.appendChild(parsed.createElementNS(root.namespaceURI, 'style')).textContent =
    `@font-face{font-family:${family};font-weight:${weight};src:${source}}`;
  const svgDataUrl = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(root))}`;
  return { svgDataUrl, pixelWidth, pixelHeight };
}

/** The bytes of a PNG in the theme of the element. */
export async function renderDiagramPng(svg: string, size: DiagramSize, themed: Element): Promise<Uint8Array> {
  const style = getComputedStyle(themed);
  const valueOf = (name: string) => style.getPropertyValue(name).trim();
  const background = valueOf('--mivren-bg-elevated');
  invariant(background, 'Missing --mivren-bg-elevated for Mermaid PNG export');
  const cssVariables = Object.fromEntries(
    Object.values(variablesFromPage)
      .filter(valueOf)
      .map((name) => [name, valueOf(name)]),
  );
  const font = await loadOtherDiagramFont();
  const prepared = prepareSvgForExport({ svg, size, fontFamily: style.fontFamily, font, cssVariables });
  invariant(prepared, 'Cannot export an invalid Mermaid diagram');

  const image = await decoded(prepared.svgDataUrl);
  const canvas = new OffscreenCanvas(prepared.pixelWidth, prepared.pixelHeight);
  try {
    const context = canvas.getContext('2d');
    invariant(context, 'Cannot create a canvas context for Mermaid PNG export');
    context.fillStyle = background;
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return new Uint8Array(await (await canvas.convertToBlob({ type: 'image/png' })).arrayBuffer());
  } finally {
    canvas.width = 0;
    canvas.height = 0;
  }
}

async function decoded(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  try {
    await decoding.run(() => image.decode());
    return image;
  } catch (error) {
    image.removeAttribute('src');
    throw error;
  }
}
