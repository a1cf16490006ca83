import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const AgentInviteDialog = lazyModule(() => import('./AgentInviteDialog.tsx')).component(
  (module) => module.AgentInviteDialog,
);
const TeamInviteDialog = lazyModule(() => import('./TeamInviteDialog.tsx')).component(
  (module) => module.TeamInviteDialog,
);

/** Shows each dialog while its store holds something for it. */
export function InviteDialogs() {
  const { agentInvite, teamInvite } = useClient();
  const invite = useStore(agentInvite.shown);
  const target = useStore(teamInvite.dialog);
  return (
    <>
      {target && <TeamInviteDialog />}
      {invite && <AgentInviteDialog invite={invite} />}
    </>
  );
}
