import { normalizeDigits, type PhotoLines, type TextLine } from './recognisedText.ts';

export const EXPIRY_LABEL =
  /\b(?:thru|through|until|exp(?:ires?|iry|iration)?(?: date| end| fin)?|g[uü]ltig bis|vence|validade)(?![a-z])/i;
/** Dates that a card shows beside its expiry. */
export const OTHER_DATE_LABEL = /\b(?:since|from|issued?|start|effective|due|statement)(?![a-z])/i;
export const SECURITY_CODE_LABEL = /\b(?:(?:cv[vc]2?|csc|cid|cvn)(?![a-z])|sec(?:urity|\.)? ?code)/i;

export interface LabelMatch {
  /** What follows the label, with its digits mended. */
  value: string;
  /** The line that holds the value. */
  line: TextLine;
  photo: number;
  /** Whether that is the line below the label's. */
  underLabel: boolean;
}

/** A label without digits after it has its value on the next line. */
export const labelMatchesOf = (photos: readonly PhotoLines[], label: RegExp): LabelMatch[] =>
  photos.flatMap((lines, photo) =>
    lines.flatMap((line, index): LabelMatch[] => {
      const match = label.exec(line.text);
      if (!match) return [];
      const value = normalizeDigits(line.text.slice(match.index + match[0].length));
      if (/\d/.test(value)) return [{ value, line, photo, underLabel: false }];
      const below = lines[index + 1];
      return below ? [{ value: normalizeDigits(below.text), line: below, photo, underLabel: true }] : [];
    }),
  );
