import type { CardKind } from '../resultCard.ts';
import { sampleCards } from './sampleCards.ts';

/** A copy of a sample with other values at these paths, such as `offers.0.id`. Undefined removes the field. */
export function changedCard(kind: CardKind, changes: Record<string, unknown>): Record<string, unknown> {
  const card = JSON.parse(JSON.stringify(sampleCards[kind]));
  for (const [path, value] of Object.entries(changes)) {
    const names = path.split('.');
    const last = names.pop() ?? '';
    const parent = names.reduce((above, name) => above[name], card);
    if (value === undefined) delete parent[last];
    else parent[last] = value;
  }
  return card;
}
