const LEAD = 'Here is what I found:';

/** A text that ends in a list, and the cards that stand for the list. */
export function cardMessageOf(shown: readonly { line: string; card: object }[], lead = LEAD) {
  const before = `${lead}\n\n`;
  return {
    type: 'text',
    content: before + shown.map(({ line }) => `- ${line}`).join('\n'),
    cards: { items: shown.map(({ card }) => ({ card })), start: before.length },
  };
}
