import { useEffect } from 'react';
import type {
  MessagesCapabilities,
  MessagesGrant,
} from '../../../contracts/host/methods/devicePermissions.ts';
import { listenToReturns } from '../../../foundation/page/documentActivity.ts';
import {
  useMessagesAccessSnapshot,
  useMessagesPermissionGrants,
} from '../../client/integrations/useMessagesAccess.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { deviceActionOf, deviceCommandFailureText } from './deviceAction.ts';
import { text } from './messages.ts';

const GRANTS: readonly MessagesGrant[] = ['fullDiskAccess', 'automation', 'contacts'];
const STATES = { granted: 'ready', denied: 'denied', 'not-asked': 'needs_permission' } as const;

const isNeeded = (grant: MessagesGrant, { read, send }: MessagesCapabilities) =>
  ({ fullDiskAccess: read, automation: send, contacts: read || send })[grant];

/** What macOS has to allow for the capabilities of Messages that are on. */
export function LocalPermissionGrantRows() {
  const { permissions } = useClient().messagesAccess;
  useEffect(() => {
    // The system tells nobody of a change, and the user makes it in another window.
    void permissions.refresh();
    return listenToReturns(() => void permissions.refresh());
  }, [permissions]);
  const access = useMessagesPermissionGrants();
  const state = useMessagesAccessSnapshot() ?? null;
  const isAnyGrantPending = GRANTS.some((grant) => access.grants[grant].isPending);
  return GRANTS.map((grant) => (
    <LocalPermissionGrantRow key={grant} {...{ grant, access, state, isAnyGrantPending }} />
  ));
}

interface GrantRowProps {
  grant: MessagesGrant;
  access: ReturnType<typeof useMessagesPermissionGrants>;
  state: NonNullable<ReturnType<typeof useMessagesAccessSnapshot>> | null;
  isAnyGrantPending: boolean;
}

function LocalPermissionGrantRow({ grant, access, state, isAnyGrantPending }: GrantRowProps) {
  const say = useTranslate();
  if (state && !isNeeded(grant, state.capabilities)) return null;
  const found = state?.permissions[grant];
  const { command, label, note } = deviceActionOf(
    typeof found === 'boolean' ? (found ? 'ready' : 'denied') : found && STATES[found],
  );
  const { dispatch, isPending, failure } = access.grants[grant];
  const permission = say(text[`${grant}Grant`]);
  const hint = note === 'waiting' || isPending ? text.waiting : note === 'settings-hint' && text.settingsHint;
  return (
    <SettingLine
      label={permission}
      description={
        <>
          {say(text[`${grant}GrantUse`])}
          {hint && <br />}
          {hint && say(hint)}
        </>
      }
      failure={command && failure !== null && say(deviceCommandFailureText[command])}
    >
      {command ? (
        <Button
          variant="secondary"
          leadingIcon="lock"
          disabled={isAnyGrantPending && !isPending}
          onClick={() => dispatch()}
        >
          {say(text.allowNamed, { permission })}
        </Button>
      ) : (
        note === null && say(label)
      )}
    </SettingLine>
  );
}
