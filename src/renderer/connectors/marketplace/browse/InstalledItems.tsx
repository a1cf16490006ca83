import { useId } from 'react';
import { PluginsGrid, PluginsGroup } from '../../grid/PluginsGroup.tsx';
import type { GridRow } from '../model/gridRows.ts';
import { InstalledItemRow } from './InstalledItemRow.tsx';

const keyOf = (row: GridRow) => (row.kind === 'plugin' ? `plugin-${row.entry.id}` : row.server.id);

export function InstalledItems({ title, rows }: { title: string; rows: readonly GridRow[] }) {
  const titleId = useId();
  return (
    <PluginsGroup title={title} titleId={titleId}>
      <PluginsGrid labelledBy={titleId} isFullWidth>
        {rows.map((row) => (
          <InstalledItemRow key={keyOf(row)} row={row} />
        ))}
      </PluginsGrid>
    </PluginsGroup>
  );
}
