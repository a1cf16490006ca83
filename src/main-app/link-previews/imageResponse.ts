import { readDataUrl } from './previewImage.ts';

export const statusResponse = (status: number): Response => new Response(null, { status });

/** 404 without a picture. The bytes are a stranger's: should they ever be opened as a document, nothing in them runs. */
export function imageResponse(dataUrl: string | null): Response {
  const image = dataUrl === null ? null : readDataUrl(dataUrl);
  if (!image) return statusResponse(404);
  return new Response(image.bytes, {
    headers: {
      'content-type': image.type,
      'cache-control': 'private, max-age=3600',
      'content-security-policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
      'x-content-type-options': 'nosniff',
    },
  });
}
