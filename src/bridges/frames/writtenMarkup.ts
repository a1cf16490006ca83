/** Finds a word in any case, however it is cut into pieces. The word's first letter must not come again in it. */
function createFinder(word: string) {
  // The content can replace the methods of strings later.
  const upperCase = word.toUpperCase();
  let found = 0;
  return {
    /** How many letters of the word have just come in a row. Starts over after the whole word. */
    take(letter: string): number {
      if (found === word.length) found = 0;
      const isAt = (place: number) => letter === word[place] || letter === upperCase[place];
      if (isAt(found)) found += 1;
      else found = isAt(0) ? 1 : 0;
      return found;
    },
    forget: () => void (found = 0),
  };
}

const DECLARATION = 'shadowrootmode';
const TEMPLATE = '<template';
const endsName = Object.assign(
  Object.create(null) as Record<string, true>,
  {
    ' ': true,
    '\n': true,
    '\t': true,
    '\r': true,
    '\f': true,
    '/': true,
    '"': true,
    "'": true,
  } as const,
);

/**
 * Keeps markup that a document writes into itself from declaring shadow roots: the browser's parser would make them
 * past the guard. Where the declaration may have begun at the end of a piece, that end waits for the next one.
 */
export function createMarkupFilter(): (piece: string) => string {
  const declaration = createFinder(DECLARATION);
  const template = createFinder(TEMPLATE);
  let hasTemplate = false;
  let held = '';
  let before = '';
  return (piece) => {
    let markup = '';
    for (let at = 0; at < piece.length; at += 1) {
      const letter = piece[at]!;
      hasTemplate ||= template.take(letter) === TEMPLATE.length;
      const length = declaration.take(letter);
      if (length <= 1) {
        markup += held;
        held = '';
        if (length === 1) before = at > 0 ? piece[at - 1]! : before;
      }
      held += letter;
      if (length === DECLARATION.length) markup += 'data-';
      if (length === 0 || length === DECLARATION.length) {
        markup += held;
        held = '';
      }
    }
    if (held === '' || !hasTemplate || !endsName[before]) {
      markup += held;
      if (held !== '') declaration.forget();
      held = '';
    }
    if (piece !== '' && held === '') before = piece[piece.length - 1]!;
    return markup;
  };
}
