import type { CloudArea } from '../parts.ts';
import { changes } from './scripts/changes.ts';
import { entries } from './scripts/entries.ts';
import { failures } from './scripts/failures.ts';
import { files } from './scripts/files.ts';
import { richText } from './scripts/richText.ts';
import { talk } from './scripts/talk.ts';

/** The words that need nothing of other subjects. Those of a subject stand in its own area. */
export const scriptedBotArea = (): CloudArea => ({
  scripts: {
    'Rich text': richText,
    'Pictures and files': files,
    'Taking time': talk,
    'Other kinds of rows': entries,
    'Changing this conversation': changes,
    'Going wrong': failures,
  },
});
