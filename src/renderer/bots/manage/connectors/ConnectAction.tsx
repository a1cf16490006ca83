import type { McpServerSummary } from '../../../../contracts/host/connectors.ts';
import { parentOfSession } from '../../../../foundation/model/bots/sessionIds.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { accountKeyOf } from '../../../client/integrations/mcp/connectorKeys.ts';
import { signInProblemText } from '../../../client/integrations/mcp/connectorTexts.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { useMainSessionId } from '../../../client/selection/useViewedSessionId.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useDataCenterChoice } from '../../../connectors/chat-card/useDataCenterChoice.ts';
import { ServerSignInAction } from '../../../connectors/plugin-detail/signIn.tsx';
import { connectorConsentRequest } from '../../../connectors/sign-in/consent.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Signs the viewer in, for their own conversations with the Bot. */
export function ConnectAction(props: { agentId: string; server: McpServerSummary; name: string }) {
  const { agentId, server, name } = props;
  const texts = useTexts();
  const showToast = useShowToast();
  const alerts = useAlert();
  const { connectorSignIns } = useClient();
  const chooseDataCenter = useDataCenterChoice();
  // Without the session, the Bot's owner would get to use the account.
  const sessionId = useMainSessionId(agentId);
  const connecting = useAction(async () => {
    const place = await chooseDataCenter(server);
    if (!place) return;
    const begun = await connectorSignIns.start(
      server,
      {
        accountKey: accountKeyOf(server),
        entryPoint: 'other',
        orvoBotAgentId: agentId,
        ...(sessionId && { orvoBotSessionId: parentOfSession(sessionId) }),
        ...place,
      },
      () => alerts.raise(connectorConsentRequest(server, agentId, name)),
    );
    const problem = signInProblemText(begun, texts);
    if (problem) showToast({ kind: 'error', text: problem });
  });
  const connect = async () => {
    if (!(await connecting.attempt()))
      showToast({ kind: 'error', text: texts.say(text.connectFailed, { name }) });
  };
  return (
    <ServerSignInAction
      server={server}
      isBusy={connecting.isPending}
      isListed
      onSignIn={() => void connect()}
    />
  );
}
