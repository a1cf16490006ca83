import { ChatScreen } from '../chat/transcript/ChatScreen.tsx';
import { useClient } from '../client/useClient.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { ShellRoot } from './layout/ShellRoot.tsx';
import { NoChat } from './NoChat.tsx';
import { Sidebar } from './sidebar/Sidebar.tsx';

/** The signed-in user's Bots, and the conversation with one of them. */
export function Shell() {
  const { roster, selection } = useClient();
  const { agentsById } = useStore(roster.snapshots);
  const { currentAgentId } = useStore(selection.snapshots);
  const agent = currentAgentId === null ? undefined : agentsById.get(currentAgentId);
  return (
    <ShellRoot sidebar={<Sidebar selectedId={currentAgentId} />}>
      {agent ? <ChatScreen key={agent.id} agent={agent} /> : <NoChat />}
    </ShellRoot>
  );
}
