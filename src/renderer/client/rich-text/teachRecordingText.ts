// A transcript entry doesn't say what initiated it. Its rich text comes back from every kind of Bot as it was sent,
// so a recording's prompt is marked there, in an attribute that other readers pass over.
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { choice } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';

const ENTRY_KIND = 'teach-recording';
const markedDoc = rpcObject({ attrs: rpcObject({ entryKind: choice(ENTRY_KIND) }) });

export const teachRecordingRichText = (prompt: string): string =>
  JSON.stringify({
    type: 'doc',
    attrs: { entryKind: ENTRY_KIND },
    content: prompt
      .split('\n')
      .map((text) => ({ type: 'paragraph', content: text === '' ? [] : [{ type: 'text', text }] })),
  });

export const isTeachRecording = (richText: string | undefined): boolean =>
  richText?.includes(ENTRY_KIND) === true && markedDoc.check(parseJsonOrUndefined(richText), []).ok;
