import { useEffect, useState } from 'react';
import type { ComputerUseGrants } from '../../../../contracts/host/methods/devicePermissions.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { text as shared } from '../messages.ts';
import { AllowedListCard } from './AllowedListCard.tsx';
import { text } from './messages.ts';

const grantsRead = { name: 'computer-use-permissions', copy: shared.notLoaded };

/** Whether the helper may see and drive this Mac's screen. */
export function ComputerUseSection() {
  const say = useTranslate();
  const { computerUsePermissions: store } = useClient();
  useEffect(() => store.watch(), [store]);
  const read = useStoreRead(grantsRead, store.grants, () => void store.retry());
  return (
    <SettingsSection anchorId="computer-use" title={store.helperName}>
      {read.row({
        value: (grants) => <ComputerUseGrantRows grants={grants} helperName={store.helperName} />,
        unavailable: <SettingLine label={say(text.notHere)} />,
      })}
      <AlwaysAllowedAppsCard />
    </SettingsSection>
  );
}

function ComputerUseGrantRows({ grants, helperName }: { grants: ComputerUseGrants; helperName: string }) {
  const say = useTranslate();
  return (
    <>
      <GrantStatusRow label={say(text.screenRecording)} isGranted={grants.screenRecording} />
      <GrantStatusRow label={say(text.accessibility)} isGranted={grants.accessibility} />
      {!(grants.screenRecording && grants.accessibility) && (
        <GivePermissionCard helperName={helperName} macAccount={grants.macAccount} />
      )}
    </>
  );
}

const GrantStatusRow = ({ label, isGranted }: { label: string; isGranted: boolean }) => (
  <SettingLine label={label}>{useTranslate()(isGranted ? text.granted : text.missing)}</SettingLine>
);

function GivePermissionCard({
  helperName,
  macAccount,
}: { helperName: string } & Pick<ComputerUseGrants, 'macAccount'>) {
  const say = useTranslate();
  const open = useAction(useClient().computerUsePermissions.openSettings);
  return (
    <SettingLine
      label={say(text.givePermission)}
      description={say(macAccount === 'standard' ? text.dragHelperWithAdmin : text.dragHelper, {
        helperName,
      })}
      failure={open.failure !== null && say(text.settingsFailed)}
    >
      <Button variant="secondary" disabled={open.isPending} onClick={() => open.dispatch()}>
        {say(open.isPending ? text.opening : text.openSettings)}
      </Button>
    </SettingLine>
  );
}

function AlwaysAllowedAppsCard() {
  const say = useTranslate();
  const { desktop } = useClient();
  const [apps, setApps] = useState<readonly { bundleId: string; name?: string }[]>([]);
  useEffect(
    () => reportOutcome('computer-use-apps', desktop.listComputerUseAllowedApps().then(setApps)),
    [desktop],
  );
  const revoke = useAction((bundleId: string) =>
    desktop.revokeComputerUseAllowedApp({ bundleId }).then(setApps),
  );
  return (
    <AllowedListCard
      anchorId="computer-use-apps"
      label={say(text.allowedApps)}
      description={say(text.allowedAppsDetail)}
      count={say(text.apps, { 0: apps.length })}
      entries={apps.map(({ bundleId, name }) => ({
        key: bundleId,
        name: name ?? bundleId,
        detail: name && bundleId,
      }))}
      removal={{ isPending: revoke.isPending, hasFailed: revoke.failure !== null, run: revoke.dispatch }}
    />
  );
}
