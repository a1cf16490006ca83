import { useEffect } from 'react';
import { useMacMailSendEnabled } from '../../../client/integrations/useMessagesAccess.ts';
import { deviceActionOf } from '../../../computer/permissions/deviceAction.ts';
import {
  type HelperGrant,
  HelperGrantRow,
  type HelperGrantStates,
  useHelperGrantAsks,
  useHelperGrantStates,
} from '../../../computer/permissions/helperGrants.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { ConnectButton } from '../../plugin-detail/signIn.tsx';
import { text } from '../messages.ts';
import { LoadingControl, MacDetailSection, MacStatusPill } from '../pieces.tsx';

const GRANTS: readonly HelperGrant[] = ['automation', 'accessibility'];

/** Opening a draft needs one permission, sending it another. */
export function MailDetail() {
  const say = useTranslate();
  const states = useHelperGrantStates();
  const asks = useHelperGrantAsks(states);
  return (
    <>
      <MacDetailSection label={say(text.access)}>
        {GRANTS.map((grant) => (
          <GrantRow key={grant} {...{ grant, states, asks }} />
        ))}
      </MacDetailSection>
      <MacDetailSection label={say(text.tools)}>
        <SendRow />
      </MacDetailSection>
    </>
  );
}

interface GrantRowProps {
  grant: HelperGrant;
  states: HelperGrantStates | undefined;
  asks: ReturnType<typeof useHelperGrantAsks>;
}

function GrantRow({ grant, states, asks }: GrantRowProps) {
  const say = useTranslate();
  const state = states?.[grant];
  const { command } = deviceActionOf(state);
  return (
    <SettingLine
      label={say(text[grant])}
      description={state && command && <HelperGrantRow {...{ grant, state, asks }} />}
    >
      {state === undefined ? (
        <LoadingControl />
      ) : command ? (
        <ConnectButton
          action={command === 'open-settings' ? 'open-settings' : 'connect'}
          isPending={asks.isAsking(grant)}
          disabled={asks.isPending}
          onClick={() => void asks.ask(grant, command, true)}
        />
      ) : (
        <MacStatusPill status={state === 'ready' ? 'connected' : 'not-available'} />
      )}
    </SettingLine>
  );
}

function SendRow() {
  const say = useTranslate();
  const { enabled, load, setEnabled, isSetPending, setFailure } = useMacMailSendEnabled();
  useEffect(() => void load(), [load]);
  return enabled.row({
    value: (isOn) => (
      <SettingLine
        label={say(text.mailSend)}
        description={say(text.mailSendDetail)}
        failure={setFailure !== null && say(text.saveFailed)}
      >
        <KitSwitch
          label={say(text.mailSend)}
          isChecked={isOn}
          isDisabled={isSetPending}
          onToggle={setEnabled}
        />
      </SettingLine>
    ),
  });
}
