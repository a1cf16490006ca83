// The egress tunnel: one WebSocket from this computer to the box, over which the box opens TCP streams.
// A frame is a binary message: a kind byte, the stream's id in four bytes (big-endian), and the payload.
import { Buffer } from 'node:buffer';
import { textMatching, wholeNumber } from '../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../foundation/validate/rpcValidator.ts';

export const tunnelHeaders = {
  mode: 'x-tamb-tunnel-mode',
  release: 'x-tamb-tunnel-release',
  clientId: 'x-tamb-client-id',
} as const;

/** `claim` takes the tunnel from another computer; `if-free` leaves it there. */
export type TunnelMode = 'claim' | 'if-free';

export const TUNNEL_OCCUPIED_STATUS = 409;
export const tunnelCloseCodes = { released: 4000, occupied: 4001 } as const;
export const LONGEST_TUNNEL_FRAME = 1024 * 1024;

/** The backend's refusal of a policy ends in this when the tunnel is off for everybody. */
export const DEPLOYMENT_MARKER = '(deployment)';

export type TunnelFrame =
  | { kind: 'open'; streamId: number; host: string; port: number }
  | { kind: 'data'; streamId: number; payload: Uint8Array }
  | { kind: 'close'; streamId: number }
  | { kind: 'refused'; streamId: number; reason: string }
  | { kind: 'confirmed'; streamId: 0 };

const KIND_BYTES = { open: 1, data: 2, close: 3, refused: 4, confirmed: 5 } as const;
const HEADER_BYTES = 5;

const destination = rpcObject({
  // A resolver would cut the name at a NUL, and look up another host than the one that was judged.
  host: textMatching('host', (host) => /^[\w.:-]{1,254}$/.test(host)),
  port: wholeNumber('port', 1, 65_535),
});

const [encoder, decoder] = [new TextEncoder(), new TextDecoder()];

export function encodeTunnelFrame(frame: TunnelFrame): Uint8Array {
  const payload = payloadOf(frame);
  const bytes = Buffer.allocUnsafe(HEADER_BYTES + payload.length);
  bytes.writeUInt8(KIND_BYTES[frame.kind]);
  bytes.writeUInt32BE(frame.streamId, 1);
  bytes.set(payload, HEADER_BYTES);
  return bytes;
}

function payloadOf(frame: TunnelFrame): Uint8Array {
  if (frame.kind === 'data') return frame.payload;
  if (frame.kind === 'open') return encoder.encode(JSON.stringify({ host: frame.host, port: frame.port }));
  return encoder.encode(frame.kind === 'refused' ? frame.reason : '');
}

/** Null for a damaged frame. */
export function decodeTunnelFrame(bytes: Uint8Array): TunnelFrame | null {
  if (bytes.length < HEADER_BYTES) return null;
  const streamId = new DataView(bytes.buffer, bytes.byteOffset).getUint32(1);
  const payload = bytes.subarray(HEADER_BYTES);
  switch (bytes[0]) {
    case KIND_BYTES.open:
      return decodeOpen(streamId, payload);
    case KIND_BYTES.data:
      return payload.length > 0 ? { kind: 'data', streamId, payload } : null;
    case KIND_BYTES.close:
      return { kind: 'close', streamId };
    case KIND_BYTES.refused:
      return { kind: 'refused', streamId, reason: decoder.decode(payload) };
    case KIND_BYTES.confirmed:
      return { kind: 'confirmed', streamId: 0 };
    default:
      return null;
  }
}

function decodeOpen(streamId: number, payload: Uint8Array): TunnelFrame | null {
  try {
    const checked = destination.check(JSON.parse(decoder.decode(payload)), []);
    return checked.ok ? { kind: 'open', streamId, host: checked.value.host, port: checked.value.port } : null;
  } catch {
    return null;
  }
}
