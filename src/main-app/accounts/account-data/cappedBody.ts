/** Null for a body that is empty or larger than the cap. Reading stops as soon as it is too large. */
export async function readBodyWithCap(
  response: Pick<Response, 'headers' | 'body'>,
  capBytes: number,
): Promise<Uint8Array<ArrayBuffer> | null> {
  const announced = Number(response.headers.get('content-length') ?? Number.NaN);
  if (announced > capBytes) {
    await response.body?.cancel();
    return null;
  }
  const chunks: Uint8Array<ArrayBuffer>[] = [];
  let size = 0;
  // Leaving the loop cancels the rest.
  for await (const chunk of response.body ?? []) {
    size += chunk.length;
    if (size > capBytes) return null;
    chunks.push(chunk);
  }
  return size > 0 ? new Uint8Array(await new Blob(chunks).arrayBuffer()) : null;
}
