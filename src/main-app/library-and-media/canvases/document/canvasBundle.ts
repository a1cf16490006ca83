import { errorLogTag } from '../../../../foundation/errors/errorText.ts';
import {
  VISUALIZATION_RUNTIMES,
  type VisualizationRuntime,
} from '../../../../foundation/frames/visualizationFrame.ts';
import { parseJsonOrUndefined } from '../../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';

const MOST_PACKED_BYTES = 8 * 1024 * 1024;
const MOST_BYTES = 32 * 1024 * 1024;

/** What a canvas is made of. */
export interface CanvasBundle {
  kind: 'bundle-v1';
  script: string;
  style: string;
  /** The libraries that it draws with. */
  runtimes: VisualizationRuntime[];
}

export class CanvasBundleTooLargeError extends Error {
  override name = 'CanvasBundleTooLargeError';
}

/** Null for any text but a bundle's. */
export function readCanvasBundle(text: string): CanvasBundle | null {
  const bundle = parseJsonOrUndefined(text);
  if (!isUnknownRecord(bundle) || bundle.version !== 1) return null;
  const { script, style = '', runtimes: named = [] } = bundle;
  if (typeof script !== 'string' || typeof style !== 'string' || !Array.isArray(named)) return null;
  return {
    kind: 'bundle-v1',
    script,
    style,
    runtimes: VISUALIZATION_RUNTIMES.filter((name) => named.includes(name)),
  };
}

/** Stops as soon as it is too large: a few kilobytes can unpack to gigabytes. */
export async function gunzipCanvasBundle(packed: Uint8Array, mostBytes = MOST_BYTES): Promise<Uint8Array> {
  const unpacked = new Blob([Uint8Array.from(packed)]).stream().pipeThrough(new DecompressionStream('gzip'));
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of unpacked) {
    size += chunk.length;
    if (size > mostBytes)
      throw new CanvasBundleTooLargeError(`A canvas unpacks to more than ${mostBytes} bytes`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

export type DecodedCanvasBundle =
  { isDecoded: true; bundleJsonText: string } | { isDecoded: false; errorClass: string };

export async function decodeCanvasBundle(packed: Uint8Array): Promise<DecodedCanvasBundle> {
  const refuse = (errorClass: string) => ({ isDecoded: false, errorClass }) as const;
  if (packed.length === 0) return refuse('empty');
  if (packed.length > MOST_PACKED_BYTES) return refuse('compressed-too-large');
  try {
    const bundleJsonText = new TextDecoder('utf-8', { fatal: true }).decode(await gunzipCanvasBundle(packed));
    return readCanvasBundle(bundleJsonText) ? { isDecoded: true, bundleJsonText } : refuse('invalid-bundle');
  } catch (error) {
    return refuse(errorLogTag(error));
  }
}
