import type { ReactNode } from 'react';

export type VirtualItem =
  { kind: 'spacer'; key: string; heightPx: number } | { kind: 'agent'; agentId: string; position: number };

export type RenderAgent = (agentId: string) => ReactNode;

export const heightOf = (agents: readonly { extraPx?: number }[], pitchPx: number): number =>
  agents.reduce((sum, { extraPx = 0 }) => sum + pitchPx + extraPx, 0);

/** The rows at these ascending indexes, with a spacer for each run that is left out before one. */
export function virtualItemsOf(
  agents: readonly { id: string; extraPx?: number }[],
  indexes: readonly number[],
  pitchPx: number,
): VirtualItem[] {
  return indexes.flatMap((index, place): VirtualItem[] => {
    const agent = agents[index];
    if (!agent) return [];
    const row: VirtualItem = { kind: 'agent', agentId: agent.id, position: index + 1 };
    const skipped = agents.slice((indexes[place - 1] ?? -1) + 1, index);
    return skipped.length > 0
      ? [{ kind: 'spacer', key: `before:${agent.id}`, heightPx: heightOf(skipped, pitchPx) }, row]
      : [row];
  });
}

export const SidebarVirtualRow = ({
  position,
  setSize,
  children,
}: {
  position?: number;
  setSize?: number;
  children: ReactNode;
}) => (
  <div className="tamb-agents-list__item" role="listitem" aria-posinset={position} aria-setsize={setSize}>
    {children}
  </div>
);

export const SidebarVirtualRows = ({
  items,
  setSize,
  renderAgent,
  renderThreads,
}: {
  items: readonly VirtualItem[];
  setSize: number;
  renderAgent: RenderAgent;
  renderThreads: RenderAgent;
}) =>
  items.map((item) =>
    item.kind === 'spacer' ? (
      <div key={item.key} aria-hidden style={{ height: item.heightPx }} />
    ) : (
      <SidebarVirtualRow key={item.agentId} position={item.position} setSize={setSize}>
        {renderAgent(item.agentId)}
        {renderThreads(item.agentId)}
      </SidebarVirtualRow>
    ),
  );
