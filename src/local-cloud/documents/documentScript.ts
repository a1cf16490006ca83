import type { Script } from '../scripted-bot/turn.ts';
import { documentsOf, documentTitleOf, linkOfDocument, putDocument, writeDocument } from './documents.ts';
import { DOCUMENT_SAMPLES } from './documentSamples.ts';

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
  const document = putDocument(account, { source, assets: { 'moth.png': 'moth' } }, turn.now());
  return turn.say(
    `It’s drawn up: [${documentTitleOf(document)}](${linkOfDocument(account, document)}). Have a look.`,
  );
};
