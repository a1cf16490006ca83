import { isUnknownRecord } from '../../../foundation/validate/records.ts';

// LATER(pages): a canvas's frame is set up and heard through these.

export const CANVAS_FRAME_SCHEME = 'tamb-canvas';
/** What a canvas may do in its frame. */
export const CANVAS_FRAME_SANDBOX = 'allow-scripts allow-pointer-lock';

const MOST_IDS = 8;
const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/gu;

/** Any page can post a message: the caller has made sure that this one came from the canvas's own frame. */
export const parseCanvasFrameOpenLink = (message: unknown): string | null =>
  isUnknownRecord(message) &&
  message.type === 'tamb-canvas-frame-open-link' &&
  typeof message.url === 'string'
    ? message.url
    : null;

export const isFrameId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.:-]{1,128}$/.test(value);

/** Null refuses the message that names them. */
export function parseFrameIds(value: unknown): string[] | null | undefined {
  if (value === undefined) return undefined;
  if (!Array.isArray(value) || value.length === 0 || value.length > MOST_IDS) return null;
  return value.every(isFrameId) && new Set(value).size === value.length ? [...value] : null;
}

/** A text from a frame must not turn around what stands beside it. */
export const plainFrameText = (text: string): string => text.replaceAll(BIDI_CONTROLS, '');

/** A file for a frame, with what to give away along with the message. */
export function frameFileMessage(
  name: string,
  file: { bytes: Uint8Array; type: string },
): { message: Record<string, { bytes: Uint8Array; type: string }>; transfer: ArrayBuffer[] } {
  const bytes = Uint8Array.from(file.bytes);
  return { message: { [name]: { bytes, type: file.type } }, transfer: [bytes.buffer] };
}

export const selectFieldText = ({ currentTarget }: { currentTarget: HTMLInputElement }): void =>
  currentTarget.select();
