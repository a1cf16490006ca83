import { decodeText } from '../../../foundation/model/files/decodeText.ts';
import {
  type FileJson,
  flattenJsonTree,
  type JsonRow,
  type JsonTreeState,
  untouchedTree,
} from './flatten.ts';
import { parseJson } from './parseJson.ts';

export type JsonRequest = { bytes: Uint8Array } | { state: JsonTreeState };
export type JsonReply = { kind: 'ready'; rows: readonly JsonRow[] } | { kind: 'failed' };

// The file's values never leave this worker, which takes them along when it ends.
let value: FileJson = null;

function answer(request: JsonRequest): JsonReply {
  try {
    if ('bytes' in request) value = parseJson(decodeText(request.bytes));
    const state = 'state' in request ? request.state : untouchedTree;
    return { kind: 'ready', rows: flattenJsonTree(value, state) };
  } catch {
    return { kind: 'failed' };
  }
}

addEventListener('message', ({ data }: MessageEvent<JsonRequest>) => postMessage(answer(data)));
