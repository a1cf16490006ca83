import { useEffect } from 'react';
import type { MessagesCapabilities } from '../../../../contracts/host/methods/devicePermissions.ts';
import { useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { useMacAvailability } from '../../../client/integrations/useMacAvailability.ts';
import {
  useMessagesAccessLoaders,
  useMessagesCapabilities,
} from '../../../client/integrations/useMessagesAccess.ts';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { LocalPermissionGrantRows } from '../../permissions/MessagesGrantRows.tsx';
import { text as shared } from '../messages.ts';
import { text } from './messages.ts';
import { SendStandingRow } from './SendStanding.tsx';

const GATE = 'tamb_messages_tools';

type Access = ReturnType<typeof useMessagesCapabilities>;
type CapabilityStatus =
  { kind: 'ready'; capabilities: MessagesCapabilities } | { kind: 'loading' | 'unavailable' };

/** What Bots may do with Messages on this Mac. Draws nothing for accounts that don't have it. */
export function MessagesSection() {
  const say = useTranslate();
  const access = useMessagesCapabilities();
  const { loadEnablement, loadCapabilities } = useMessagesAccessLoaders();
  const logExposure = useLogGateExposure();
  const isOffered = useMacAvailability(GATE) === 'available';
  useEffect(() => logExposure(GATE), [logExposure]);
  useEffect(() => {
    if (!isOffered) return;
    void loadEnablement();
    void loadCapabilities();
  }, [isOffered, loadEnablement, loadCapabilities]);
  if (!isOffered) return null;
  const rows = (status: CapabilityStatus) => <MessagesCapabilityRows access={access} status={status} />;
  return (
    <SettingsSection anchorId="messages" title={say(text.messages)}>
      {access.capabilities.row({
        value: (capabilities) => rows({ kind: 'ready', capabilities }),
        loading: rows({ kind: 'loading' }),
        empty: rows({ kind: 'unavailable' }),
        unavailable: rows({ kind: 'unavailable' }),
      })}
    </SettingsSection>
  );
}

interface RowsProps {
  access: Access;
  status: CapabilityStatus;
}

const MessagesCapabilityRows = ({ access, status }: RowsProps) => (
  <>
    <CapabilityRow {...{ access, status }} capability="read" />
    <CapabilityRow {...{ access, status }} capability="send" />
    {status.kind === 'ready' && status.capabilities.send && !access.isSetPending && <SendStandingRow />}
    {status.kind === 'ready' && (status.capabilities.read || status.capabilities.send) && (
      <LocalPermissionGrantRows />
    )}
  </>
);

function CapabilityRow({
  access,
  status,
  capability,
}: RowsProps & { capability: keyof MessagesCapabilities }) {
  const say = useTranslate();
  const capabilities = status.kind === 'ready' ? status.capabilities : null;
  const descriptions = {
    ready: text[`${capability}Detail`],
    loading: shared.loading,
    unavailable: text.notAvailable,
  };
  return (
    <SettingCard
      anchorId={`messages-${capability}`}
      label={say(text[capability])}
      description={say(descriptions[status.kind])}
      failure={capabilities && access.setFailure !== null && say(shared.notSaved)}
    >
      <KitSwitch
        label={say(text[capability])}
        isChecked={capabilities?.[capability] === true}
        isDisabled={!capabilities || access.isSetPending}
        onToggle={(isOn) => capabilities && access.setCapabilities({ ...capabilities, [capability]: isOn })}
      />
    </SettingCard>
  );
}
