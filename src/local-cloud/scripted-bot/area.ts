import type { CloudArea } from '../parts.ts';
import { changes } from './scripts/changes.ts';
import { entries } from './scripts/entries.ts';
import { failures } from './scripts/failures.ts';
import { files } from './scripts/files.ts';
import { richText } from './scripts/richText.ts';
import { talk } from './scripts/talk.ts';

/** The scripts that need nothing from other areas. Those areas bring their own. */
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
