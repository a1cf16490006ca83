import type { FileKind } from '../../../../foundation/model/files/fileKinds.ts';
import type { Hue } from '../../ui-kit/styling/tone.ts';

export type FileIconKind = Exclude<FileKind, 'unknown'> | 'canvas' | 'link' | 'generic';

/** A shape is filled, unless it has a `lineWidth`. */
export interface FileShape {
  d: string;
  /** A colour, or the two ends of a gradient from top to bottom. */
  paint: string | readonly [top: string, bottom: string];
  lineWidth?: number;
}

export interface FileDrawing {
  glyphSize: number;
  size: number;
  viewBox: readonly [x: number, y: number, width: number, height: number];
  shapes: readonly FileShape[];
}

const page = 'M7 2h7l6 6v11a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3V5a3 3 0 0 1 3-3Z';
const fold = 'M14 2l6 6h-4.5A1.5 1.5 0 0 1 14 6.5Z';

const marks: Readonly<Record<FileIconKind, { hue: Hue | null; lines?: string; solid?: string }>> = {
  generic: { hue: null, lines: 'M8 13h8M8 16.5h5' },
  text: { hue: null, lines: 'M8 12h8M8 15h8M8 18h5' },
  document: { hue: 'blue', lines: 'M8 12h8M8 15h8M8 18h5' },
  pdf: { hue: 'red', lines: 'M9.5 18.5v-7h2.7a2.15 2.15 0 0 1 0 4.3H9.5' },
  markdown: {
    hue: 'purple',
    lines: 'M7.5 18v-5.5l2.2 2.7 2.2-2.7V18M15.5 12.5V18M13.9 16.4l1.6 1.6 1.6-1.6',
  },
  table: { hue: 'green', lines: 'M8 11.5h8v7H8ZM8 15h8M12 11.5v7' },
  json: {
    hue: 'yellow',
    lines:
      'M10 11c-1.5 0-1.5.8-1.5 1.8S8.5 15 7.5 15c1 0 1 1.2 1 2.2S8.5 19 10 19M14 11c1.5 0 1.5.8 1.5 1.8s0 2.2 1 2.2c-1 0-1 1.2-1 2.2S15.5 19 14 19',
  },
  image: {
    hue: 'magenta',
    solid: 'M7 18.5l3.3-4.6 2.3 2.9 1.5-1.7 2.9 3.4ZM14.8 10.6a1.3 1.3 0 1 1 0 2.6 1.3 1.3 0 0 1 0-2.6Z',
  },
  video: { hue: 'orange', solid: 'M9.8 11.4l6 3.6-6 3.6Z' },
  audio: { hue: 'cyan', lines: 'M8 14v2.5M10.7 12v6.5M13.4 13.5v3.5M16 14.5v1.5' },
  canvas: { hue: 'magenta', lines: 'M7.5 11.5h9v7h-9ZM7.5 14.5h9M11 14.5v4' },
  archive: { hue: 'yellow', lines: 'M12 4v1.5M12 8v1.5M12 12v1.5M10.7 16h2.6v2.5h-2.6Z' },
  link: {
    hue: 'cyan',
    lines:
      'M11 16.5l-.7.7a2 2 0 0 1-2.8-2.8l1.5-1.5a2 2 0 0 1 2.8 0M13 13.5l.7-.7a2 2 0 0 1 2.8 2.8L15 17.1a2 2 0 0 1-2.8 0',
  },
};

const colorOf = (hue: Hue | null) =>
  hue ? `var(--mivren-bg-${hue}-bright)` : 'color-mix(in srgb, var(--mivren-base) 46%, var(--mivren-pane))';

export function fileDrawing(kind: FileIconKind): FileDrawing {
  const { hue, lines, solid } = marks[kind];
  const color = colorOf(hue);
  return {
    glyphSize: 24,
    size: 24,
    viewBox: [0, 0, 24, 24],
    shapes: [
      { d: page, paint: [`color-mix(in srgb, #fff 16%, ${color})`, color] },
      { d: fold, paint: '#ffffff66' },
      ...(lines ? [{ d: lines, paint: '#fff', lineWidth: 1.4 }] : []),
      ...(solid ? [{ d: solid, paint: '#fff' }] : []),
    ],
  };
}
