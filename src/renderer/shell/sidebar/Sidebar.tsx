import { useCallback } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { useNowMs } from '../../platform/timing/useNowMs.ts';
import { AccountMenu } from '../account-menu/AccountMenu.tsx';
import { text } from '../messages.ts';
import { SidebarAgentRow } from './row/SidebarAgentRow.tsx';
import { handleSidebarRowKeyDown } from './rowActions.ts';
import './sidebar.css';
import { SidebarEmpty, SidebarLoading } from './StateRows.tsx';

export function Sidebar({ selectedId }: { selectedId: string | null }) {
  const say = useTranslate();
  const nowMs = useNowMs();
  const { roster, selection } = useClient();
  const { agents, loadState } = useStore(roster.snapshots);
  const select = useCallback((agentId: string) => selection.select(agentId), [selection]);
  const shown = agents.rows.filter((row) => !row.isHiddenFromSidebar);
  return (
    <nav className="tamb-agents-sidebar" aria-label={say(text.bots)}>
      <h2 className="tamb-agents-sidebar__top">{say(text.bots)}</h2>
      {shown.length > 0 ? (
        <ul className="tamb-agents-sidebar__list" onKeyDown={handleSidebarRowKeyDown}>
          {shown.map((agent) => (
            <li key={agent.id}>
              <SidebarAgentRow
                agent={agent}
                isSelected={agent.id === selectedId}
                nowMs={nowMs}
                onSelect={select}
              />
            </li>
          ))}
        </ul>
      ) : (
        <div className="tamb-agents-sidebar__list">
          {loadState === 'loading' && <SidebarLoading />}
          {loadState === 'ready' && <SidebarEmpty />}
        </div>
      )}
      <AccountMenu />
    </nav>
  );
}
