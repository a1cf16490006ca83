import { useEffect, useId, useState } from 'react';
import type { MachineRoster } from '../../../../contracts/host/machines.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useFeatureGate, useLogGateExposure } from '../../../client/experiments/featureGates.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { useSettingsAnchor } from '../../../settings-rows/SettingsFocusFrame.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { EgressRoutingCard } from '../EgressRoutingCard.tsx';
import { text as shared } from '../messages.ts';
import { useTeamCeiling } from '../useTeamCeiling.ts';
import { arrangeMachines, type MachineEntry } from './arrangeMachines.ts';
import { ExecutionPermissionRow } from './ExecutionPermission.tsx';
import { MachineRow } from './MachineRow.tsx';
import { text } from './messages.ts';
import { RenamableName } from './RenamableName.tsx';

const PHONES_GATE = 'tamb_mobile_local_tools';

/** The user's own computers. */
export function ComputersSection() {
  const texts = useTexts();
  const read = useStore(useClient().machines.snapshots);
  const roster = shownValue(read);
  const showsPhones = useFeatureGate(PHONES_GATE);
  const logExposure = useLogGateExposure();
  const isLoaded = roster !== undefined;
  useEffect(() => {
    if (isLoaded) logExposure(PHONES_GATE);
  }, [isLoaded, logExposure]);
  const { here, others, devices } = arrangeMachines(texts, roster?.machines ?? [], { showsPhones });
  return (
    <>
      <SettingsSection
        anchorId="your-computer"
        accessory={here && devices.length === 0 && <ThisComputerRename here={here} />}
      >
        {roster ? (
          <MachineRosterView roster={roster} />
        ) : read.status === 'loading' ? (
          <SettingLine label={texts.say(text.executionHere)} description={texts.say(shared.loading)} />
        ) : (
          <>
            {read.status !== 'unavailable' && <RosterLoadFailureCard />}
            <ExecutionPermissionRow machine={null} />
          </>
        )}
        <EgressRoutingCard />
        {others.length > 0 && <OtherComputersCard others={others} />}
      </SettingsSection>
      {devices.length > 0 && <DevicesSection devices={devices} />}
    </>
  );
}

const ThisComputerRename = ({ here }: { here: MachineEntry }) => (
  <div {...useSettingsAnchor('computers')}>
    <RenamableName entry={here} renameLabel={useTranslate()(text.renameHere, { name: here.name })} />
  </div>
);

function MachineRosterView({ roster: { machines, currentMachineRemoved } }: { roster: MachineRoster }) {
  const say = useTranslate();
  const machine = machines.find(({ isCurrent }) => isCurrent) ?? null;
  return (
    <>
      {currentMachineRemoved ? (
        <RemovedCard description={say(text.removedHere)} />
      ) : (
        !machine && <RosterLoadFailureCard />
      )}
      {(machine || machines.length === 0) && <ExecutionPermissionRow machine={machine} />}
    </>
  );
}

const RemovedCard = ({ description }: { description: string }) => (
  <div {...useSettingsAnchor('computers')}>
    <SettingLine description={description} />
  </div>
);

function RosterLoadFailureCard() {
  const say = useTranslate();
  const refresh = useAction(useClient().machines.refresh);
  return (
    <div {...useSettingsAnchor('computers')}>
      <SettingLine description={say(shared.notLoaded)}>
        <Button variant="secondary" disabled={refresh.isPending} onClick={() => refresh.dispatch()}>
          {say(shared.retry)}
        </Button>
      </SettingLine>
    </div>
  );
}

const rowsOf = (entries: readonly MachineEntry[]) =>
  entries.map((entry) => <MachineRow key={entry.machine.machineId} entry={entry} />);

function OtherComputersCard({ others }: { others: readonly MachineEntry[] }) {
  const { say, locale } = useTexts();
  const [isOpen, setOpen] = useState(false);
  const listId = useId();
  const description =
    others.length === 1
      ? others.flatMap(({ name, activity }) => [name, activity].filter(Boolean)).join(' · ')
      : new Intl.ListFormat(locale).format(others.map(({ name }) => name));
  return (
    <>
      <SettingLine label={say(text.others)} description={description}>
        <Button
          variant="ghost"
          aria-label={say(text.others)}
          aria-expanded={isOpen}
          aria-controls={isOpen ? listId : undefined}
          trailingIcon={isOpen ? 'chevron-up' : 'chevron-down'}
          onClick={() => setOpen(!isOpen)}
        >
          {others.length.toLocaleString(locale)}
        </Button>
      </SettingLine>
      {isOpen && <div id={listId}>{rowsOf(others)}</div>}
    </>
  );
}

const DevicesSection = ({ devices }: { devices: readonly MachineEntry[] }) => (
  <SettingsSection
    anchorId="manage-devices"
    title={useTranslate()(text.devices)}
    accessory={useTeamCeiling().note}
  >
    {rowsOf(devices)}
  </SettingsSection>
);
