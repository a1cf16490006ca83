export interface SpanPost {
  backendUrl: string;
  fetch: typeof globalThis.fetch;
  /** Fails, or answers an empty text, when nobody is signed in or somebody else is. */
  getAccessToken(): Promise<string>;
}

export class TraceExportError extends Error {
  override readonly name = 'TraceExportError';
  readonly status: number | undefined;

  constructor(message: string, status?: number) {
    super(message);
    this.status = status;
  }
}

const traceEndpointOf = (backendUrl: string): string => `${backendUrl.replace(/\/+$/, '')}/v1/traces`;

/** One attempt. Nothing is sent without an account. */
export async function postSpans(
  { backendUrl, fetch, getAccessToken }: SpanPost,
  body: Uint8Array<ArrayBuffer>,
  signal: AbortSignal,
): Promise<void> {
  const accessToken = await getAccessToken().catch(() => '');
  if (!accessToken) throw new TraceExportError('trace export has no access token');
  const answer = await fetch(traceEndpointOf(backendUrl), {
    method: 'POST',
    headers: { authorization: `Bearer ${accessToken}`, 'content-type': 'application/x-protobuf' },
    body,
    signal,
  });
  await answer.body?.cancel();
  if (!answer.ok) throw new TraceExportError(`trace export failed with HTTP ${answer.status}`, answer.status);
}
