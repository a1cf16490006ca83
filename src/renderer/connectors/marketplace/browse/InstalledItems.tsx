import { type ReactNode, useId } from 'react';
import { PluginsGrid, PluginsGroup } from '../grid/PluginsGroup.tsx';
import type { GridRow } from '../model/gridRows.ts';
import { InstalledItemRow } from './InstalledItemRow.tsx';

const keyOf = (row: GridRow) => (row.kind === 'plugin' ? `plugin-${row.entry.id}` : row.server.id);

interface InstalledItemsProps {
  title: string;
  rows: readonly GridRow[];
  action?: ReactNode;
}

export function InstalledItems({ title, rows, action }: InstalledItemsProps) {
  const titleId = useId();
  return (
    <PluginsGroup title={title} titleId={titleId} action={action}>
      <PluginsGrid labelledBy={titleId} isFullWidth>
        {rows.map((row) => (
          <InstalledItemRow key={keyOf(row)} row={row} />
        ))}
      </PluginsGrid>
    </PluginsGroup>
  );
}
