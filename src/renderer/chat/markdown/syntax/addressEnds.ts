import { gfmAutolinkLiteral } from 'micromark-extension-gfm-autolink-literal';
import type { Code, Construct, Extension, State } from 'micromark-util-types';
import { ADDRESS_END } from '../../../../foundation/model/links/addressesInText.ts';

const SPACE = 32;

const endsAddress = (code: Code) =>
  code !== null && code > 127 && ADDRESS_END.test(String.fromCharCode(code));

/** Shows the construct a blank in place of each sign that ends an address, since it stops at blanks. */
const endingThere = (construct: Construct): Construct => ({
  ...construct,
  tokenize(effects, ok, nok) {
    let hasEnded = false;
    const endWith =
      (next: State): State =>
      (code) => {
        hasEnded = true;
        return next(code);
      };
    const follow = (state: State | undefined): State | undefined =>
      hasEnded || !state ? state : (code) => follow(state(endsAddress(code) ? SPACE : code));
    const start = construct.tokenize.call(this, effects, endWith(ok), endWith(nok));
    return (code) => follow(start(code));
  },
});

/** An address begins with one of these. */
const FIRST_LETTERS = Array.from('HWhw', (letter) => letter.charCodeAt(0));

const { text = {} } = gfmAutolinkLiteral();

/**
 * Languages without blanks go on right after an address. The parser would take the rest of the paragraph for a part of
 * it, and never read the markdown there.
 */
export const addressEnds: Extension = {
  text: Object.fromEntries(FIRST_LETTERS.map((code) => [code, [text[code] ?? []].flat().map(endingThere)])),
};
