/** The body, or the size at which it turned out to be too large. What is left of it is never read. */
export async function readBodyWithin(
  response: Response,
  mostBytes: number,
  signal?: AbortSignal,
): Promise<{ bytes: Uint8Array } | { overBy: number }> {
  const declared = Number(response.headers.get('content-length') ?? 0);
  if (declared > mostBytes) {
    await response.body?.cancel();
    return { overBy: declared };
  }
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of response.body ?? []) {
    signal?.throwIfAborted();
    size += chunk.length;
    // Leaving the loop cancels the body.
    if (size > mostBytes) return { overBy: size };
    chunks.push(chunk);
  }
  signal?.throwIfAborted();
  return { bytes: Buffer.concat(chunks) };
}
