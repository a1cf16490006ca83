import { currentStepOf, type TeamSharedSetup } from '../../../card-formats/teamSharedSetup.ts';
import { SettledLine } from '../../chat/answers/SettledLine.tsx';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';

export function SetupStatusLine({ agentId, setup }: { agentId: string; setup: TeamSharedSetup }) {
  const say = useTranslate();
  const isRunning = useStoreSelector(
    useClient().roster.snapshots,
    ({ agentsById }) => agentsById.get(agentId)?.isRunning,
  );
  if (setup.unshared) return <SettledLine outcome="closed" label={say(text.statusUnshared)} />;
  if (setup.superseded) return <SettledLine outcome="closed" label={say(text.statusSuperseded)} />;
  if (!currentStepOf(setup)) return <SettledLine outcome="granted" label={say(text.statusDone)} />;
  return <SettledLine outcome="waiting" label={say(isRunning ? text.statusWorking : text.statusWaiting)} />;
}
