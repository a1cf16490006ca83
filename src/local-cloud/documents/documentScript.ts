import { makeWorkbook } from '../scripted-bot/sample-files/documents.ts';
import type { Script } from '../scripted-bot/turn.ts';
import {
  type CloudDocument,
  documentsOf,
  documentTitleOf,
  linkOfDocument,
  putDocument,
  writeDocument,
} from './documents.ts';
import { DOCUMENT_SAMPLES } from './documentSamples.ts';

/**
 * `document`, `document long`: the Bot writes a document. `document edit` changes a word of the last one, and
 * `document edit 10 moth => owl` replaces the given words in what it has read 10 seconds before.
 */
export const documentScript: Script = async (turn) => {
  const { account, rest } = turn;
  const last = documentsOf(account).at(-1);
  const nameOf = (document: CloudDocument) =>
    `[${documentTitleOf(document) || 'Untitled document'}](${linkOfDocument(account, document)})`;
  const edit = /^edit(?: (\d+))?(?: (.+) => ?(.*))?$/.exec(rest);
  if (edit) {
    if (!last) return turn.say('There is no document yet. Write “document” first.');
    const read = last.source;
    const [, seconds = '0', from, to = ''] = edit;
    await turn.wait(Number(seconds) * 1000);
    const changed =
      from === undefined
        ? read.replace(/\b(four|five) posters/, (_, count) =>
            count === 'four' ? 'five posters' : 'four posters',
          )
        : read.replace(from, to);
    writeDocument(
      account,
      last,
      changed === read ? `${read.trimEnd()}\n\nChanged by the Bot.\n` : changed,
      turn.now(),
    );
    return turn.say(`I changed ${nameOf(last)}.`);
  }
  const source = DOCUMENT_SAMPLES[rest || 'plan'];
  if (source === undefined)
    return turn.say(`I can write these: ${Object.keys(DOCUMENT_SAMPLES).join(', ')}.`);
  const quotes = turn.putFile({ name: 'Paper quotes.xlsx', bytes: makeWorkbook(60) });
  const assets = { 'moth.png': 'moth', 'files/Paper quotes.xlsx': quotes };
  const document = putDocument(account, { source, assets }, turn.now());
  return turn.say(`It’s drawn up: ${nameOf(document)}. Have a look.`);
};
