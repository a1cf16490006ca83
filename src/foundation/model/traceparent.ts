/** A position in a trace, as W3C's `traceparent` carries it. Ids are hexadecimal. */
export interface TraceParent {
  traceId: string;
  spanId: string;
  isSampled: boolean;
}

export const formatTraceparent = ({ traceId, spanId, isSampled }: TraceParent): string =>
  `00-${traceId}-${spanId}-0${isSampled ? 1 : 0}`;

export function parseTraceparent(text: string | null | undefined): TraceParent | undefined {
  const [, traceId, spanId, flags] =
    /^00-(?!0{32})([0-9a-f]{32})-(?!0{16})([0-9a-f]{16})-([0-9a-f]{2})$/.exec(text ?? '') ?? [];
  if (!traceId || !spanId || !flags) return undefined;
  return { traceId, spanId, isSampled: (Number.parseInt(flags, 16) & 1) === 1 };
}

/** A trace of its own, whose parts are recorded. */
export const newTraceParent = (): TraceParent => ({
  traceId: randomHex(16),
  spanId: randomHex(8),
  isSampled: true,
});

const randomHex = (bytes: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(bytes)), (byte) =>
    byte.toString(16).padStart(2, '0'),
  ).join('');
