import { useEffect } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useFeatureGateState, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { signInProblemText } from '../../client/integrations/mcp/connectorTexts.ts';
import { botServersKey, type PrivacyPrompt } from '../../client/integrations/mcp/mcpStore.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useClient } from '../../client/useClient.tsx';
import { AlertQuestion } from '../../platform/app-kit/dialog/AlertQuestion.tsx';
import { ConfirmQuestion } from '../../platform/app-kit/dialog/ConfirmQuestion.tsx';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { connectorConsentRequest } from './consent.tsx';
import { text } from './messages.ts';

const GATE = 'tamb_quickbooks_privacy';

/** Some services may be connected only where nothing that they hold can train models. */
export function ConnectorPrivacyPrompt() {
  const { mcp } = useClient();
  const prompt = useStore(mcp.privacyPrompt);
  const gate = useFeatureGateState(GATE);
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (!prompt) return;
    if (gate === 'off') mcp.dismissPrivacyPrompt();
    if (gate === 'on') logExposure(GATE);
  }, [prompt, gate, mcp, logExposure]);
  return prompt && gate === 'on' && <PrivacyQuestion key={prompt.serverId} prompt={prompt} />;
}

function PrivacyQuestion({ prompt }: { prompt: PrivacyPrompt }) {
  const say = useTranslate();
  const { mcp, desktop, connectorSignIns, accountScope } = useClient();
  const alerts = useAlert();
  const isMounted = useIsMounted();
  const { serverName, enforcedByTeam, confirmFailed, serverId, request } = prompt;
  if (enforcedByTeam) {
    const spec = { title: say(text.teamTitle, { serverName }), description: say(text.teamDescription) };
    return <AlertQuestion question={{ spec, answer() {} }} onClosed={mcp.dismissPrivacyPrompt} />;
  }

  async function turnOn(): Promise<string | null> {
    const account = accountScope();
    const outcome = await desktop.enableMivrenPrivacyMode().catch(() => ({ ok: false }));
    if (!outcome.ok) return say(text.failed);
    const { orvoBotAgentId: botId, orvoBotSessionId } = request;
    const ofBot = botId && mcp.orvoBotAgentServersSnapshotsFor(botServersKey(botId, orvoBotSessionId));
    const server = [ofBot, mcp.knownServers]
      .flatMap((list) => (list && shownValue(list.get())?.servers) || [])
      .find(({ id }) => id === serverId);
    if (!server || account.aborted || !isMounted()) return null;
    // Goes on with what the user wanted in the first place, unless they have left the question meanwhile.
    const begun = await connectorSignIns.start(server, request, async () => {
      if (!botId || !isMounted()) return isMounted();
      // The next question takes the place of this one.
      mcp.dismissPrivacyPrompt();
      return alerts.raise(connectorConsentRequest(server, botId));
    });
    return begun.status === 'privacy-mode-required' ? say(text.failed) : signInProblemText(begun);
  }
  return (
    <ConfirmQuestion
      question={{
        id: 0,
        spec: {
          title: say(text.privacyTitle, { serverName }),
          description: say(text.privacyDescription, { serverName }),
          confirmLabel: say(text.turnOn),
          pendingLabel: say(text.turningOn),
          ...(confirmFailed && { footnote: say(text.unread) }),
          perform: turnOn,
        },
        answer() {},
      }}
      onClosed={mcp.dismissPrivacyPrompt}
    />
  );
}
