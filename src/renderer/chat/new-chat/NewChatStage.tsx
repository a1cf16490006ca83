import type { StagedBot } from '../../client/launcher/useLauncher.ts';
import { NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../client/useClient.tsx';
import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SendingIndicator } from '../entry-views/delivery/deliveryNotices.tsx';
import { text } from './messages.ts';
import { endStaging } from './staging.ts';

/** In the place of the conversation while its Bot or group is being made. */
export function NewChatStage({ staged }: { staged: StagedBot }) {
  const say = useTranslate();
  const { name, kind, clientNonce, look, outcome, expectsContent, startedAtMs } = staged;
  const character = { id: clientNonce, ...look };
  return (
    <>
      <header className="tamb-new-chat-bar">
        <span className="tamb-new-chat-row__lead" aria-hidden>
          {kind === 'group' ? (
            <Icon name="people" />
          ) : (
            <AvatarMark
              avatarKey={clientNonce}
              shape={avatarShapeOf(character)}
              color={avatarColorOf(character)}
              size="md"
            />
          )}
        </span>
        <KitText as="h1" weight="semibold" truncate dir="auto">
          {name}
        </KitText>
      </header>
      <div className="tamb-new-chat-stage">
        {expectsContent && kind !== 'teammate' && (
          <QueuedPromptRow queuedAtMs={outcome ? null : startedAtMs} />
        )}
        {outcome ? (
          <CreationAlert staged={staged} />
        ) : (
          <KitText as="p" role="status" level="body2" color="tertiary">
            {say(text.creating, { name })}
          </KitText>
        )}
      </div>
    </>
  );
}

/** The first message, as it will stand in the conversation. Null: nothing is on its way. */
function QueuedPromptRow({ queuedAtMs }: { queuedAtMs: number | null }) {
  const { draft } = useStore(useClient().drafts.snapshotsFor(NEW_CHAT_SLOT_KEY));
  return (
    draft && (
      <div className="tamb-new-chat-stage__queued" data-queued-send="">
        <p className="tamb-new-chat-stage__prompt" dir="auto">
          {[draft.prompt.trim(), ...draft.attachments.map(({ name }) => name)].filter(Boolean).join('\n')}
        </p>
        {queuedAtMs !== null && <SendingIndicator sinceMs={queuedAtMs} />}
      </div>
    )
  );
}

function CreationAlert({ staged }: { staged: StagedBot }) {
  const say = useTranslate();
  const client = useClient();
  const { name, isTimedOut, failureReason } = staged;
  return (
    <KitNotice
      role="alert"
      sentiment={isTimedOut ? 'warning' : 'danger'}
      title={say(isTimedOut ? text.stillCreating : text.notCreated, { name })}
      body={failureReason ?? say(isTimedOut ? text.stillCreatingDetail : text.wentWrong)}
      actions={
        <>
          <Button size="sm" variant="secondary" onClick={() => endStaging(client, staged, 'edit')}>
            {say(text.edit)}
          </Button>
          <Button size="sm" variant="ghost" onClick={() => endStaging(client, staged, 'cancel')}>
            {say(text.cancel)}
          </Button>
        </>
      }
    />
  );
}
