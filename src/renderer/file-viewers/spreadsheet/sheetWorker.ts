import { UnpackedTooLarge } from '../unpacking/unpackZip.ts';
import { readInSteps, type SheetReply, type SheetRequest } from './readInSteps.ts';

const reply = (message: SheetReply) => postMessage(message);

addEventListener('message', ({ data }: MessageEvent<SheetRequest>) => {
  readInSteps(data, reply).catch((error: unknown) =>
    reply({ kind: error instanceof UnpackedTooLarge ? 'too-large' : 'failed' }),
  );
});
