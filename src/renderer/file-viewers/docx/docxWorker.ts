import mammoth from 'mammoth';
import { UnpackedTooLarge, unpackZip } from '../unpacking/unpackZip.ts';

export interface DocxRequest {
  bytes: Uint8Array;
}

export type DocxReply = { kind: 'ready'; html: string } | { kind: 'failed' | 'too-large' };

const reply = (message: DocxReply) => postMessage(message);

async function convert({ bytes }: DocxRequest): Promise<void> {
  const unpacked = await unpackZip(bytes);
  const { value } = await mammoth.convertToHtml({ arrayBuffer: unpacked.buffer });
  reply({ kind: 'ready', html: value });
}

addEventListener('message', ({ data }: MessageEvent<DocxRequest>) => {
  convert(data).catch((error: unknown) =>
    reply({ kind: error instanceof UnpackedTooLarge ? 'too-large' : 'failed' }),
  );
});
