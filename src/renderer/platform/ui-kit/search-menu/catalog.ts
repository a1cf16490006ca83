import type { ReactNode } from 'react';

export interface SearchGroup<Item = unknown> {
  id: string;
  title?: ReactNode;
  /** Stands at the end of the title's line. */
  titleTrailing?: ReactNode;
  items: readonly Item[];
}

/** Everything that a search menu can show. */
export type Catalog<Item = unknown> =
  { type: 'flat'; items: readonly Item[] } | { type: 'grouped'; groups: readonly SearchGroup<Item>[] };

/** In the form that the primitive takes: items, or groups of them. */
export function entriesOf<Item>(catalog: Catalog<Item>): readonly Item[] | readonly SearchGroup<Item>[] {
  switch (catalog.type) {
    case 'flat':
      return catalog.items;
    case 'grouped':
      return catalog.groups;
    default:
      throw new Error('Unsupported SearchMenu catalog');
  }
}

/** The values of the rows that the typed text leaves. */
export const valuesOf = (type: Catalog['type'], entries: readonly unknown[]): ReadonlySet<unknown> =>
  new Set(type === 'flat' ? entries : (entries as SearchGroup[]).flatMap(({ items }) => items));
