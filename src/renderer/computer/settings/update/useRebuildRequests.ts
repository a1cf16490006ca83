import { useAlert } from '../../../client/notices/useAlert.ts';
import { interruptAllAgentRuns, workingAgentsOf } from '../../../client/roster/interruptAllAgentRuns.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { namesOf, resetComputerConfirmation, stopAndUpdateConfirmation } from './confirmations.ts';
import { text } from './messages.ts';
import { useIsUpdateAvailable } from './useIsUpdateAvailable.ts';

/** Update and reset, each behind the question that protects what the Bots are doing. */
export function useRebuildRequests() {
  const client = useClient();
  const texts = useTexts();
  const alert = useAlert();
  const isHostUpdate = useIsUpdateAvailable() === true;
  const working = () => workingAgentsOf(client.roster.snapshots.get().agents.rows);
  const stopAll = async () => {
    const outcome = await interruptAllAgentRuns(client);
    return outcome.status === 'stopped'
      ? null
      : texts.say(text.notStopped, { names: namesOf(texts, outcome.agents) });
  };
  return {
    async update() {
      const agents = working();
      const mayStart =
        agents.length === 0 ||
        (await alert.raise({
          kind: 'confirm',
          ...stopAndUpdateConfirmation(texts, agents, isHostUpdate),
          perform: stopAll,
        }));
      if (mayStart) await client.computerRebuild.updateComputer();
    },
    async reset() {
      if (await alert.raise({ kind: 'confirm', ...resetComputerConfirmation(texts, working().length) }))
        await client.computerRebuild.resetComputer();
    },
  };
}
