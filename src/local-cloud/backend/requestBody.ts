import { fromBinary, toJson } from '@bufbuild/protobuf';
import { callNameOf } from '../serving/desk.ts';
import { readBytes, readRecord, type Request } from '../serving/loopback.ts';
import type { BackendMethods } from './methods.ts';

const STREAM_PREFIX_BYTES = 5;

/** Reads the request of a call that never reaches its method. */
export function createRequestReader(
  methods: readonly BackendMethods[],
): (request: Request) => Promise<unknown> {
  const inputs = new Map(methods.flat().map(({ method }) => [method.name, method.input]));
  return async (request) => {
    const type = request.headers['content-type'] ?? '';
    if (type.startsWith('application/json')) return readRecord(request);
    const bytes = await readBytes(request);
    const input = inputs.get(callNameOf(request.url ?? '/'));
    const isStream = type.startsWith('application/connect+');
    return input && toJson(input, fromBinary(input, isStream ? bytes.subarray(STREAM_PREFIX_BYTES) : bytes));
  };
}
