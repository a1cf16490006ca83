const mib = 1024 * 1024;

/** The most files that one turn may hold. */
export const ATTACHMENTS_PER_TURN = 10;

/** What the pictures, sounds and videos of one turn may weigh together. */
export const TURN_MEDIA_BUDGET_BYTES = 200 * mib;

export interface AttachmentLimits {
  /** The greatest size of a file with this name. */
  forName(name: string): number;
  /** The greatest size of a video. */
  video: number;
}

const videoExtensions = new Set(['mp4', 'm4v', 'mov', 'webm', 'mkv', 'avi', 'mpg', 'mpeg', 'ogv', '3gp']);
const otherMediaExtensions = new Set(
  ['png', 'jpg', 'jpeg', 'gif', 'webp', 'avif', 'heic', 'heif', 'bmp', 'tif', 'tiff', 'svg'].concat([
    'mp3',
    'm4a',
    'aac',
    'wav',
    'ogg',
    'oga',
    'opus',
    'flac',
    'weba',
  ]),
);

const extensionOf = (name: string) => /\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

export const isVideoName = (name: string): boolean => videoExtensions.has(extensionOf(name));

const isMediaName = (name: string) => isVideoName(name) || otherMediaExtensions.has(extensionOf(name));

const limitsWith = (video: number): AttachmentLimits => ({
  video,
  forName: (name) => (isVideoName(name) ? video : 50 * mib),
});

/** For files that go to the attachment store. */
export const STORE_ATTACHMENT_LIMITS: AttachmentLimits = limitsWith(200 * mib);

/** For files that go straight to the Bot's computer, which takes no larger ones. */
export const COMPUTER_ATTACHMENT_LIMITS: AttachmentLimits = limitsWith(100 * mib);

export const attachmentLimitsFor = (storeUploads: boolean): AttachmentLimits =>
  storeUploads ? STORE_ATTACHMENT_LIMITS : COMPUTER_ATTACHMENT_LIMITS;

/**
 * The store takes documents separately from the turn, so they don't count. On the way to the computer, every file does.
 */
export const mediaBudgetWeight = (name: string, sizeBytes: number, storeUploads: boolean): number =>
  storeUploads && !isMediaName(name) ? 0 : sizeBytes;
