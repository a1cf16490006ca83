export interface LoadableUrl {
  url: string;
  /** Frees the blob behind the address. */
  release?: () => void;
}

/** Sound plays from a blob, where a long data URL is refused. Anything else comes back as it is. */
export function dataUrlToBlobUrl(url: string): LoadableUrl {
  const [, type, data] = /^data:([^;,]+)(?:;[^,]*)?;base64,(.*)$/s.exec(url) ?? [];
  const bytes = data === undefined ? null : decodeBase64(data);
  if (type === undefined || !bytes) return { url };
  const blobUrl = URL.createObjectURL(new Blob([bytes], { type }));
  return { url: blobUrl, release: () => URL.revokeObjectURL(blobUrl) };
}

/** The decoder is the check: a pattern with a repeated group overflows the stack on a few megabytes. */
function decodeBase64(text: string): Uint8Array<ArrayBuffer> | null {
  try {
    return Uint8Array.fromBase64(text, { lastChunkHandling: 'strict' });
  } catch {
    return null;
  }
}
