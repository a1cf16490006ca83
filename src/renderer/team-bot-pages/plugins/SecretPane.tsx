import { shownValueOf } from '../../client/reads/readView.tsx';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { SecretTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActions, SetupBody, SetupHeader, SetupPageHeader } from '../setup/dialogShell.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import type { BotPluginsPane } from '../../connectors/marketplace/model/botPluginsPane.ts';
import type { PaneProps } from './pane.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';

type SecretPaneProps = PaneProps & Omit<Extract<BotPluginsPane, { kind: 'secret' }>, 'kind'>;

export function SecretPane({ agent, secrets, go, name, from, onClose }: SecretPaneProps) {
  const say = useTranslate();
  const askToRemove = useAskToRemove(agent, text);
  const secret = (secrets && shownValueOf(secrets.secrets))?.find((one) => one.name === name);
  const remove = async () => {
    if (await askToRemove(name)) secrets?.remove(name);
  };
  const leave = () => (from === 'close' ? onClose() : go({ kind: 'connected' }));
  return (
    <>
      <SetupHeader back={{ onBack: leave }} />
      <SetupBody>
        <SetupPageHeader mark={<SecretTile name={name} />} title={name} description={secret?.description} />
        <WriteFailureNotice failure={secrets?.removeFailure} />
      </SetupBody>
      {canManageBot(agent) && secrets && (
        <SetupActions>
          <KitDialogAction
            variant="ghost"
            destructive
            isPending={secrets.isPending}
            onClick={() => void remove()}
          >
            {say(text.remove)}
          </KitDialogAction>
        </SetupActions>
      )}
    </>
  );
}
