/** The names of the code points from 160 to 255, in their order. */
const LATIN_1 = `nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3
  acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig
  Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash
  Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc
  euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml
  yacute thorn yuml`;

const OTHERS = `amp& lt< gt> quot" apos' num# semi; colon: lpar( rpar) lbrack[ rbrack] lbrace{ rbrace} vert| ndash– mdash—
  lsquo‘ rsquo’ ldquo“ rdquo” bull• hellip… euro€ trade™ larr← uarr↑ rarr→ darr↓ harr↔ rArr⇒ minus− infin∞ asymp≈ ne≠ le≤
  ge≥ sum∑ hearts♥ check✓ alphaα betaβ gammaγ deltaδ lambdaλ muμ piπ sigmaσ omegaω DeltaΔ OmegaΩ`;

const characters = new Map([
  ...LATIN_1.split(/\s+/).map((name, index) => [name, String.fromCodePoint(160 + index)] as const),
  ...OTHERS.split(/\s+/).map((entry) => [entry.slice(0, -1), entry.slice(-1)] as const),
]);

/** The forms of HTML, and those of the diagram syntax: `#quot;` and `#35;`. */
export const resolveCharacterReferences = (text: string): string =>
  text.replace(
    /&?#(?:(\d{1,7})|x([\da-f]{1,6}));|[&#](\w+);/gi,
    (whole, decimal?: string, hex?: string, name?: string) => {
      if (name) return characters.get(name) ?? whole;
      const codePoint = hex ? Number.parseInt(hex, 16) : Number(decimal);
      return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : whole;
    },
  );
