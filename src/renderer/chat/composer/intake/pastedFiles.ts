/** Extensions of the types whose subtype is another word. */
const knownExtensions = new Map([
  ['jpeg', 'jpg'],
  ['x-icon', 'ico'],
  ['vnd.microsoft.icon', 'ico'],
]);

function decodeBase64(payload: string): Uint8Array<ArrayBuffer> | undefined {
  try {
    return Uint8Array.fromBase64(payload);
  } catch {
    return undefined;
  }
}

/** The file for a text that is an image's data URL. */
export function pastedImageFileOf(pasted: string): File | undefined {
  const text = pasted.trim();
  const [head, writtenSubtype] = /^data:image\/([a-z0-9][a-z0-9.+-]*);base64,/i.exec(text) ?? [];
  if (!head || !writtenSubtype) return;
  const bytes = decodeBase64(text.slice(head.length).replace(/\s+/g, ''));
  if (!bytes?.length) return;
  const subtype = writtenSubtype.toLowerCase();
  const extension = knownExtensions.get(subtype) ?? subtype.split('+')[0];
  return new File([bytes], `pasted-image.${extension}`, { type: `image/${subtype}` });
}

/** Office programs add a picture of the words or cells that were copied. A copied picture has no words. */
const isPictureOfWords = (clipboard: DataTransfer): boolean =>
  clipboard.files.length === 1 &&
  clipboard.files[0]?.type === 'image/png' &&
  clipboard.getData('text/plain').trim() !== '' &&
  new DOMParser().parseFromString(clipboard.getData('text/html'), 'text/html').body.textContent.trim() !== '';

/** What a paste brings to be attached rather than written. */
export function pastedFilesOf(clipboard: DataTransfer): File[] {
  if (clipboard.files.length > 0) return isPictureOfWords(clipboard) ? [] : [...clipboard.files];
  const image = pastedImageFileOf(clipboard.getData('text/plain'));
  return image ? [image] : [];
}
