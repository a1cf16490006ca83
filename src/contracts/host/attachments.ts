/** Where a page finds the picture, sound or film of an attachment. */
export interface AttachmentMedia {
  kind: 'image' | 'video' | 'audio';
  src: string;
  width?: number;
  height?: number;
  /** How much smaller than the original a picture is. */
  scale?: number;
}

export type AttachmentText =
  { kind: 'text'; text: string; truncated: boolean; bytes: number } | { kind: 'binary'; bytes: number };

/** `resolvedName` is what the user's box calls the file. */
export type AttachmentBytes =
  | { kind: 'bytes'; bytes: Uint8Array; size: number; resolvedName?: string }
  | { kind: 'too-large'; size: number; resolvedName?: string };

export type SaveOutcome = 'saved' | 'cancelled' | 'failed';
