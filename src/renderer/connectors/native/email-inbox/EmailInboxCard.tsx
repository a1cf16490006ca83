import { use } from 'react';
import { nativePluginIdOf } from '../../../../foundation/model/connectors/nativePlugins.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { ConnectorCardFace } from '../../chat-card/ConnectorCardFace.tsx';
import { text as catalogText } from '../../catalog/messages.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { refusalTextOf } from '../one-password/refusalText.ts';
import { useEmailInbox } from '../useEmailInbox.ts';
import { usernameOf } from './InboxList.tsx';

interface EmailInboxCardProps {
  reason?: string | undefined;
  isReadOnly: boolean;
}

/** A Bot would like to have an address. One that is held for it only has to be turned on. */
export function EmailInboxCard({ reason, isReadOnly }: EmailInboxCardProps) {
  const say = useTranslate();
  const openPlugin = use(ShellActionsContext)?.openCustomize;
  const { status, current, held, turnOn } = useEmailInbox();
  const turningOn = useAction(turnOn);
  const face = { name: say(catalogText.email), icon: { iconId: 'orvoinbox' } };
  const wish = reason ?? say(text.wantsInbox);
  if (current)
    return <ConnectorCardFace {...face} isConnected subtitle={<bdi dir="ltr">{current.email}</bdi>} />;
  const choose =
    openPlugin && (() => openPlugin({ kind: 'plugin', id: nativePluginIdOf('email'), isToConnect: true }));
  return (
    <ConnectorCardFace
      {...face}
      isPending={status === 'loading'}
      isBusy={turningOn.isPending}
      subtitle={
        turningOn.failure === null ? wish : (refusalTextOf(turningOn.failure) ?? say(sharedText.actionFailed))
      }
      accounts={held && <bdi dir="ltr">{held.email}</bdi>}
      actions={
        !isReadOnly && (
          <>
            {held && (
              <Button
                variant="primary"
                isPending={turningOn.isPending}
                onClick={() => turningOn.dispatch(usernameOf(held))}
              >
                {say(text.turnOn)}
              </Button>
            )}
            {choose && (
              <Button variant={held ? 'ghost' : 'primary'} onClick={choose}>
                {say(held ? text.chooseAnother : text.chooseAddress)}
              </Button>
            )}
          </>
        )
      }
    />
  );
}
