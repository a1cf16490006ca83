import { shownValueOf } from '../../client/reads/readView.tsx';
import { canManageBot } from '../../client/team/teamBotTests.ts';
import { SecretTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActions, SetupBody, SetupHeader, SetupPageHeader } from '../setup/dialogShell.tsx';
import { WriteFailureNotice } from '../setup/WriteFailureNotice.tsx';
import { text } from './messages.ts';
import type { PaneProps } from './pane.ts';
import { useAskToRemove } from '../setup/useAskToRemove.ts';

export function SecretPane({ agent, secrets, go, name }: PaneProps & { name: string }) {
  const say = useTranslate();
  const askToRemove = useAskToRemove(agent, text);
  const secret = (secrets && shownValueOf(secrets.secrets))?.find((one) => one.name === name);
  const remove = async () => {
    if (await askToRemove(name)) secrets?.remove(name);
  };
  return (
    <>
      <SetupHeader back={{ onBack: () => go({ kind: 'connected' }) }} />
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
