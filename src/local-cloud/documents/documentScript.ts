import { pngOf } from '../pictures/pngOf.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { documentsOf, documentTitleOf, linkOfDocument, putDocument, writeDocument } from './documents.ts';
import { DOCUMENT_SAMPLES } from './documentSamples.ts';

const MOTH = `<svg xmlns="http://www.w3.org/2000/svg" width="1280" height="640"><rect width="1280" height="640" fill="#1d2233"/><g fill="#d8b25c"><path d="M640 300C560 160 380 120 300 200c-60 60 20 190 180 200-70 30-90 110-40 140 70 40 170-60 200-180Z"/><path d="M640 300c80-140 260-180 340-100 60 60-20 190-180 200 70 30 90 110 40 140-70 40-170-60-200-180Z"/><rect x="628" y="250" width="24" height="190" rx="12"/></g></svg>`;

/** `document`, `document long`: the Bot writes a document. `document edit` changes a word of the last one. */
export const documentScript: Script = async (turn) => {
  const { account, rest } = turn;
  const last = documentsOf(account).at(-1);
  if (rest === 'edit') {
    if (!last) return turn.say('There is no document yet. Write “document” first.');
    const changed = last.source.replace(/\b(four|five) posters/, (_, count) =>
      count === 'four' ? 'five posters' : 'four posters',
    );
    writeDocument(
      account,
      last,
      changed === last.source ? `${last.source.trimEnd()}\n\nChanged by the Bot.\n` : changed,
      turn.now(),
    );
    return turn.say(`I changed [${documentTitleOf(last)}](${linkOfDocument(account, last)}).`);
  }
  const source = DOCUMENT_SAMPLES[rest || 'plan'];
  if (source === undefined)
    return turn.say(`I can write these: ${Object.keys(DOCUMENT_SAMPLES).join(', ')}.`);
  const moth = turn.putFile({ name: 'moth.png', bytes: await pngOf(MOTH) });
  const document = putDocument(account, { source, assets: { 'moth.png': moth } }, turn.now());
  return turn.say(
    `It’s drawn up: [${documentTitleOf(document)}](${linkOfDocument(account, document)}). Have a look.`,
  );
};
