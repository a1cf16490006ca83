import { Combobox } from '@base-ui/react/combobox';
import { createContext, useContext, useMemo } from 'react';
import { type SearchGroup, valuesOf } from './catalog.ts';
import { SearchMenuContext } from './searchMenuContext.ts';
import { useRequiredContext } from '../state/requiredContext.ts';

/** The values of the rows to show. Null where rows are drawn from what the filter leaves. */
export const VisibleSet = createContext<ReadonlySet<unknown> | null>(null);

export const useIsVisible = (value: unknown): boolean => useContext(VisibleSet)?.has(value) ?? true;

export function useVisibleSet(): ReadonlySet<unknown> | null {
  const { catalog, hasFilterableCatalog } = useRequiredContext(
    SearchMenuContext,
    'SearchMenu.List',
    'SearchMenu.Root',
  );
  const entries = Combobox.useFilteredItems<unknown>();
  const { type } = catalog;
  return useMemo(
    () => (hasFilterableCatalog ? valuesOf(type, entries) : null),
    [hasFilterableCatalog, type, entries],
  );
}

/** The groups with the items that the filter leaves. */
export const useFilteredGroups = (): readonly SearchGroup[] => Combobox.useFilteredItems<SearchGroup>();
