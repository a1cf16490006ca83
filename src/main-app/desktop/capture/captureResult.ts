import type { Rect } from '../../../desktop-runtime/contract/values.ts';

export const CAPTURE_FAILURES = [
  'unsupported',
  'native_unavailable',
  'permission_denied',
  'capture_failed',
  'not_found',
] as const;
export type CaptureFailureReason = (typeof CAPTURE_FAILURES)[number];

export interface CapturedImage {
  filename: string;
  /** PNG. */
  bytes: Uint8Array;
  pixelWidth: number;
  pixelHeight: number;
  /** Pixels of the picture for each of the screen's points. */
  scale: number;
}

export interface CaptureFailure {
  kind: 'failed';
  reason: CaptureFailureReason;
  /** The kind of failure, and nothing of what was to be captured. */
  detail?: string;
}

export type CaptureResult = { kind: 'captured'; image: CapturedImage } | CaptureFailure;

export type CaptureRequest = { kind: 'window'; windowId: string } | { kind: 'rect'; rect: Rect };

export const captureFailed = (reason: CaptureFailureReason, detail?: string): CaptureFailure => ({
  kind: 'failed',
  reason,
  ...(detail !== undefined && { detail }),
});

/** Such as "Capture 2026-12-28 at 09.43.05.png", by the user's own clock. */
export function captureFileName(atMs: number): string {
  const at = new Date(atMs);
  const two = (value: number) => String(value).padStart(2, '0');
  const day = [at.getFullYear(), two(at.getMonth() + 1), two(at.getDate())].join('-');
  return `Capture ${day} at ${[at.getHours(), at.getMinutes(), at.getSeconds()].map(two).join('.')}.png`;
}
