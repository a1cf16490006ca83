import { hashText } from '../../../foundation/hashText.ts';

/** Tells whether a text has changed. It isn't safe against forgery. */
export const contentDigest = (text: string): string => `${text.length}:${hashText(text)}`;
