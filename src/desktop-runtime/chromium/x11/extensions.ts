import { type XConnection, XServerError } from './connection.ts';
import { request } from './packets.ts';

export interface Extension {
  /** What its requests begin with. */
  opcode: number;
  firstEvent: number;
}

const QUERY_EXTENSION = 98;

/** Rejects when the server lacks it. */
export async function queryExtension({ ask }: XConnection, name: string): Promise<Extension> {
  const reply = await ask(request(QUERY_EXTENSION, 0, name.length, Buffer.from(name)));
  if (!reply[8]) throw new XServerError(`the X server has no ${name}`);
  return { opcode: reply[9]!, firstEvent: reply[10]! };
}
