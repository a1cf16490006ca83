import { useEffect, useState } from 'react';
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
import { reportOutcome } from '../../platform/errorReports.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import './grantRows.css';
import { deviceActionOf, deviceCommandFailureText } from './deviceAction.ts';
import { text } from './messages.ts';

const GRANTS: readonly MessagesGrant[] = ['fullDiskAccess', 'automation', 'contacts'];
const STATES = { granted: 'ready', denied: 'denied', 'not-asked': 'needs_permission' } as const;

const isNeeded = (grant: MessagesGrant, { read, send }: MessagesCapabilities) =>
  ({ fullDiskAccess: read, automation: send, contacts: read || send })[grant];

/** What macOS has to allow for the capabilities of Messages that are on. */
export function LocalPermissionGrantRows() {
  const { messagesAccess, desktop } = useClient();
  const { permissions } = messagesAccess;
  const [icon, setIcon] = useState<string | null>(null);
  useEffect(() => reportOutcome('messages-app-icon', desktop.getMessagesAppIcon().then(setIcon)), [desktop]);
  useEffect(() => {
    // The system doesn't report changes, and the user makes them in another window.
    void permissions.refresh();
    return listenToReturns(() => void permissions.refresh());
  }, [permissions]);
  const access = useMessagesPermissionGrants();
  const state = useMessagesAccessSnapshot() ?? null;
  const isUnavailable = useStore(permissions.snapshots).status === 'unavailable';
  const isAnyGrantPending = GRANTS.some((grant) => access.grants[grant].isPending);
  return GRANTS.filter((grant) => !state || isNeeded(grant, state.capabilities)).map((grant) => (
    <div key={grant} className="tamb-messages-grant">
      <GrantAppIcon icon={icon} />
      {isUnavailable ? (
        <UnavailableGrantRow grant={grant} />
      ) : (
        <LocalPermissionGrantRow {...{ grant, access, state, isAnyGrantPending }} />
      )}
    </div>
  ));
}

interface GrantRowProps {
  grant: MessagesGrant;
  access: ReturnType<typeof useMessagesPermissionGrants>;
  state: NonNullable<ReturnType<typeof useMessagesAccessSnapshot>> | null;
  isAnyGrantPending: boolean;
}

/** For a computer that can't tell its permissions. */
function UnavailableGrantRow({ grant }: { grant: MessagesGrant }) {
  const say = useTranslate();
  return (
    <SettingLine label={say(text[`${grant}Grant`])} description={say(text[`${grant}GrantUse`])}>
      {say(text.notAvailable)}
    </SettingLine>
  );
}

/** Without an icon, its space stays empty. */
const GrantAppIcon = ({ icon }: { icon: string | null }) =>
  icon ? <img src={icon} width={40} height={40} alt="" draggable={false} /> : <span />;

function LocalPermissionGrantRow({ grant, access, state, isAnyGrantPending }: GrantRowProps) {
  const say = useTranslate();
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
