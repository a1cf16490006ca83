import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { CallFault } from './faults.ts';
import { answerJson, type Request, type Response } from './loopback.ts';

const END_OF_STREAM = 2;

/** A stream has answered 200 before it can fail, so its last message holds the refusal. */
export function answerFault(
  request: Request,
  response: Response,
  { status, body = {}, headers }: Extract<CallFault['does'], { kind: 'answer' }>,
): void {
  const type = request.headers['content-type'] ?? '';
  const isRefusedStream =
    type.startsWith('application/connect+') && isUnknownRecord(body) && typeof body.code === 'string';
  if (!isRefusedStream) return answerJson(response, status, body, headers);
  const text = Buffer.from(JSON.stringify({ error: body }));
  const prefix = Buffer.alloc(5);
  prefix.writeUInt8(END_OF_STREAM);
  prefix.writeUInt32BE(text.length, 1);
  response.writeHead(200, { 'content-type': type });
  response.end(Buffer.concat([prefix, text]));
}
