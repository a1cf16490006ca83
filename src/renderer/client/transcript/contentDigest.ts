import { hashText } from '../../../foundation/hashText.ts';

/** Tells whether a text has changed. No defence against anybody. */
export const contentDigest = (text: string): string => `${text.length}:${hashText(text)}`;
