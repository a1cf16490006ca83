import { MAIL_DOMAINS } from '../../../../foundation/model/addresses/mailDomains.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useFeatureGate } from '../../../client/experiments/featureGates.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { DetailSection } from '../../plugin-detail/frame.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { refusalTextOf } from '../one-password/refusalText.ts';
import { useEmailInbox } from '../useEmailInbox.ts';
import { InboxAddressCard } from './InboxAddressCard.tsx';
import { InboxList, usernameOf } from './InboxList.tsx';

const inboxesRead = { name: 'email-inboxes', copy: text.inboxUnread };

/** The address at which Bots get mail: choosing one, and turning it on. */
export function EmailInboxSection({ startChoosing = false }: { startChoosing?: boolean }) {
  const say = useTranslate();
  const { desktop, emailInboxes } = useClient();
  const hasSeveral = useFeatureGate('orvo_bot_agent_mail_multiple_inboxes');
  const { current, held, turnOn } = useEmailInbox();
  const turningOn = useAction(turnOn);
  const read = useStoreRead(inboxesRead, emailInboxes.snapshots, () => void emailInboxes.retry());
  const { production, others } = MAIL_DOMAINS;
  const usualDomain = desktop.initialEnvironment.usesProductionBackend ? production : others;

  return (
    <DetailSection title={say(text.emailAddress)}>
      <div className="tamb-native">
        {read.row({
          value: (inboxes) =>
            inboxes.length > 0 && (hasSeveral || current) ? (
              <InboxList
                inboxes={hasSeveral ? inboxes : inboxes.filter(({ assigned }) => !assigned)}
                isPending={turningOn.isPending}
                onTurnOn={(inbox) => turningOn.dispatch(usernameOf(inbox))}
              />
            ) : (
              <InboxAddressCard
                domain={held?.domain || usualDomain}
                inbox={held}
                startChoosing={startChoosing || !held}
                isPending={turningOn.isPending}
                onTurnOn={turningOn.dispatch}
              />
            ),
        })}
        {turningOn.failure !== null && (
          <KitText as="p" role="alert" color="red">
            {refusalTextOf(turningOn.failure) ?? say(sharedText.actionFailed)}
          </KitText>
        )}
      </div>
    </DetailSection>
  );
}
