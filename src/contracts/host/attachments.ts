/** Addresses at which a page finds the picture, sound or film of an attachment. */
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

/** A large file comes as an address, from which the page loads it without holding up the calls of others. */
export type AttachmentBytesAnswer =
  AttachmentBytes | { kind: 'address'; src: string; size: number; resolvedName?: string };

export type SaveOutcome = 'saved' | 'cancelled' | 'failed';

export type StagingRefusal =
  'empty' | 'folder' | 'too-large' | 'missing' | 'damaged' | 'too-many-pixels' | 'failed';

export type StagingResult = { ok: true; path: string } | { ok: false; reason: StagingRefusal };

/** The codes with which the host refuses calls about attachments. */
export const ATTACHMENT_MISSING = 'attachments/missing';
export const ATTACHMENT_READ_ABANDONED = 'attachments/read-abandoned';
export const ATTACHMENT_STORE_FULL = 'attachments/store-full';
export const ATTACHMENT_TOO_LARGE = 'attachments/too-large';
export const ATTACHMENT_UPLOAD_FAILED = 'attachments/upload-failed';
/** Code of a refused picture. The failure's detail is a sentence for the user. */
export const AVATAR_IMAGE_REFUSED = 'attachments/avatar-image-refused';
