import { useId } from 'react';
import type { MessagesCapabilities } from '../../../../contracts/host/methods/devicePermissions.ts';
import {
  useMessagesCapabilities,
  useMessagesPermissionGrants,
} from '../../../client/integrations/useMessagesAccess.ts';
import { SendStandingRow } from '../../../computer/settings/mac/SendStanding.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { ConnectButton } from '../../plugin-detail/signIn.tsx';
import { text } from '../messages.ts';
import { type MessagesState, messagesConnectionOf } from '../messagesConnection.ts';
import { MessagesWait } from '../MessagesWait.tsx';
import { MacDetailSection, MacStatusPill } from '../pieces.tsx';
import { useMessagesState } from '../useMessagesState.ts';

type Access = ReturnType<typeof useMessagesPermissionGrants>;

/** What Bots may do with the user's texts, and what macOS has to allow for that. */
export function MessagesDetail() {
  const say = useTranslate();
  const id = useId();
  const state = useMessagesState();
  const access = useMessagesPermissionGrants();
  const choice = useMessagesCapabilities();
  const isAnyGrantPending = Object.values(access.grants).some(({ isPending }) => isPending);
  const connection = state && messagesConnectionOf(state);
  const failed = connection && 'grant' in connection && access.grants[connection.grant].failure !== null;
  const { capabilities } = state ?? {};
  return (
    <>
      <MacDetailSection label={say(text.access)}>
        <SettingLine
          label={<span id={id}>{say(text.thisMac)}</span>}
          description={connection?.kind === 'open-settings' && say(text.settingsHint)}
          failure={failed && say(text.grantFailed)}
        >
          {state ? (
            <MessagesPermissionControl
              {...{ state, access }}
              describedBy={id}
              isBusy={isAnyGrantPending || choice.isSetPending}
            />
          ) : (
            <MessagesWait />
          )}
        </SettingLine>
        <MessagesContactsToggle {...{ state, isAnyGrantPending }} command={access.grants.contacts} />
      </MacDetailSection>
      <MacDetailSection label={say(text.tools)}>
        {(['read', 'send'] as const satisfies (keyof MessagesCapabilities)[]).map((capability) => (
          <SettingLine
            key={capability}
            label={say(text[capability])}
            failure={choice.setFailure !== null && say(text.saveFailed)}
          >
            <KitSwitch
              label={say(text[capability])}
              isChecked={capabilities?.[capability] === true}
              isDisabled={!capabilities || choice.isSetPending}
              onToggle={(isOn) =>
                capabilities && choice.setCapabilities({ ...capabilities, [capability]: isOn })
              }
            />
          </SettingLine>
        ))}
        {capabilities?.send && !choice.isSetPending && <SendStandingRow />}
      </MacDetailSection>
    </>
  );
}

interface PermissionControlProps {
  state: MessagesState;
  access: Access;
  describedBy: string;
  isBusy: boolean;
}

function MessagesPermissionControl({ state, access, describedBy, isBusy }: PermissionControlProps) {
  const connection = messagesConnectionOf(state);
  if (!('grant' in connection)) return <MacStatusPill status={connection.kind} />;
  const { dispatch, isPending } = access.grants[connection.grant];
  return (
    <ConnectButton
      action={connection.kind === 'open-settings' ? 'open-settings' : 'connect'}
      aria-describedby={describedBy}
      disabled={isBusy}
      isPending={isPending}
      onClick={() => dispatch()}
    />
  );
}

interface ContactsToggleProps {
  state: MessagesState | undefined;
  command: Access['grants']['contacts'];
  isAnyGrantPending: boolean;
}

/** Once granted, only the system's settings take it back. */
function MessagesContactsToggle({ state, command, isAnyGrantPending }: ContactsToggleProps) {
  const say = useTranslate();
  const isGranted = state?.permissions.contacts === 'granted';
  return (
    <SettingLine
      label={say(text.contacts)}
      description={say(text.contactsDetail)}
      failure={!isGranted && command.failure !== null && say(text.grantFailed)}
    >
      <KitSwitch
        size="md"
        label={say(text.contacts)}
        isChecked={isGranted}
        isDisabled={!state || isAnyGrantPending}
        heldReason={isGranted ? say(text.contactsHeld) : undefined}
        onToggle={(isOn) => isOn && command.dispatch()}
      />
    </SettingLine>
  );
}
