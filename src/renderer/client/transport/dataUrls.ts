const BASE64 = /^(?:[A-Za-z\d+/]{4})*(?:[A-Za-z\d+/]{2}==|[A-Za-z\d+/]{3}=)?$/;

export interface LoadableUrl {
  url: string;
  /** Frees what stands behind the address. */
  release?: () => void;
}

/** Sound plays from a blob, where a long data URL is refused. Anything else comes back as it is. */
export function dataUrlToBlobUrl(url: string): LoadableUrl {
  const [, type, data] = /^data:([^;,]+)(?:;[^,]*)?;base64,(.*)$/s.exec(url) ?? [];
  if (type === undefined || data === undefined || !BASE64.test(data)) return { url };
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0));
  const blobUrl = URL.createObjectURL(new Blob([bytes], { type }));
  return { url: blobUrl, release: () => URL.revokeObjectURL(blobUrl) };
}
