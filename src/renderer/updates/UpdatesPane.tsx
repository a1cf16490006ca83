import { useEffect } from 'react';
import type { UpdateStatus, UpdateTrack } from '../../contracts/host/updateStatus.ts';
import { outsideAddresses } from '../../foundation/model/addresses/outsideAddresses.ts';
import { useAction } from '../client/actions/useAction.ts';
import { useUpdates } from '../client/preferences/lazyUpdateStores.ts';
import { promptFactsOf } from '../client/preferences/updatePrompt.ts';
import { useStoreRead } from '../client/reads/useStoreRead.ts';
import { useClient } from '../client/useClient.tsx';
import { CopyTextButton } from '../platform/app-kit/buttons/copyButtons.tsx';
import { KitSelect } from '../platform/app-kit/fields/KitSelect.tsx';
import { KitSwitch } from '../platform/app-kit/fields/KitSwitch.tsx';
import { holdFocus } from '../platform/behaviours/holdFocus.ts';
import { Message } from '../platform/messages/Message.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import type { EntrypointViewProps } from '../platform/navigation/catalog/entrypoint.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { type SettingsParams, useSettingText } from '../settings-rows/anchors.ts';
import { SettingCard } from '../settings-rows/SettingCard.tsx';
import { SettingsFocusFrame } from '../settings-rows/SettingsFocusFrame.tsx';
import { installCommandOf, packageManagerLayoutOf } from './cover/installCommands.ts';
import { InstallCommandBox } from './cover/InstallCommandBox.tsx';
import { text } from './messages.ts';
import { updateStatusLine } from './statusTexts.ts';
import { UpdateBar } from './UpdateBar.tsx';
import './updatesPane.css';
import { useUpdateRestart } from './useUpdateRestart.ts';

export function UpdatesPane({ link }: EntrypointViewProps<SettingsParams>) {
  const hasStores = useClient().updates.useModule() !== null;
  return (
    <SettingsFocusFrame focus={link.params?.focusSetting ?? null}>
      {hasStores && <UpdateSettings />}
    </SettingsFocusFrame>
  );
}

const statusRead = { name: 'update-status', copy: text.statusUnread };

function UpdateSettings() {
  const { updateStatus } = useUpdates();
  const read = useStoreRead(statusRead, updateStatus.snapshots, () => void updateStatus.refresh());
  return (
    // An update that is found takes the place of the button that has looked for it.
    <div ref={holdFocus} tabIndex={-1} className="tamb-settings-section__card tamb-updates-pane">
      {read.row({
        value: (status) => (
          <>
            <VersionCard status={status} />
            <TrackCard status={status} />
            <AutomaticCard status={status} />
          </>
        ),
      })}
    </div>
  );
}

function VersionCard({ status }: { status: UpdateStatus }) {
  const texts = useTexts();
  const { say } = texts;
  const { updatePrompt } = useUpdates();
  const { currentVersion: version, state } = status;
  const { text: line, tone } = updateStatusLine(texts, status);
  useEffect(
    () => updatePrompt.reportShown({ surface: 'settings', ...promptFactsOf(state) }),
    [updatePrompt, state],
  );
  return (
    <SettingCard
      anchorId="app-version"
      label={
        <span className="tamb-updates-pane__version">
          {say(text.version, { version })}
          <CopyTextButton text={version} label={say(text.copyVersion)} />
        </span>
      }
      description={<span role="status">{line}</span>}
      failure={tone === 'error' && line}
    >
      <VersionControl status={status} line={line} />
    </SettingCard>
  );
}

/** What is going on, or what can be done now. */
function VersionControl({ status, line }: { status: UpdateStatus; line: string }) {
  const say = useTranslate();
  const { state, manualUpdate } = status;
  const { updateStatus, updatePrompt } = useUpdates();
  const { restart, isPending } = useUpdateRestart('settings');
  const checking = useAction(updateStatus.check);
  const facts = promptFactsOf(state);
  switch (state.type) {
    case 'available':
    case 'downloading':
    case 'staging':
      return <UpdateBar fraction={state.type === 'downloading' ? state.progress : null} label={line} />;
    case 'ready':
    case 'move-required': {
      if (state.type === 'move-required' && !state.canMove) return null;
      return (
        <Button
          variant="primary"
          isPending={isPending}
          pendingLabel={say(text.restarting)}
          onClick={() => restart(facts)}
        >
          {say(state.type === 'ready' ? text.restartToApply : text.moveAndRestart)}
        </Button>
      );
    }
    case 'disabled':
      return (
        state.reason === 'unsupported-platform' &&
        manualUpdate?.kind === 'download' && (
          <a href={manualUpdate.url} target="_blank" rel="noopener noreferrer">
            {say(text.download)}
          </a>
        )
      );
    default: {
      const isOffered = state.type === 'idle' && state.lastCheck?.result === 'available-from-package-manager';
      const layout = isOffered && packageManagerLayoutOf(status);
      if (layout && layout.kind === 'missing')
        return (
          <a href={layout.url ?? outsideAddresses.website} target="_blank" rel="noopener noreferrer">
            {say(text.downloadFile, { extension: `.${layout.format}` })}
          </a>
        );
      if (layout) return <InstallCommandBox command={installCommandOf(layout.format)} />;
      return (
        <Button
          isPending={checking.isPending || state.type === 'checking'}
          pendingLabel={say(text.checkForUpdates)}
          onClick={() => {
            updatePrompt.reportAction({ surface: 'settings', action: 'clicked', ...facts });
            checking.dispatch();
          }}
        >
          {say(text.checkForUpdates)}
        </Button>
      );
    }
  }
}

const TRACKS: Readonly<Record<UpdateTrack, (typeof text)['stable']>> = {
  stable: text.stable,
  nightly: text.nightly,
  dogfood: text.dogfood,
};

function TrackCard({ status }: { status: UpdateStatus }) {
  const say = useTranslate();
  const { title } = useSettingText('update-track');
  const saving = useAction(useUpdates().updateStatus.setTrack);
  const { availableTracks, currentTrack, isTrackManagedByPolicy } = status;
  const isChoice = availableTracks.length > 1 && !isTrackManagedByPolicy && !isFromPackages(status);
  const [shown] = saving.pendingArgs ?? [currentTrack];
  return (
    <SettingCard
      anchorId="update-track"
      failure={saving.failure !== null && say(text.notSaved)}
      description={
        isTrackManagedByPolicy ? (
          <Message
            id={text.trackManaged}
            components={{ 0: <UpdatesExternalLink url={outsideAddresses.experimentsConsole} /> }}
          />
        ) : isChoice ? undefined : (
          say(text.trackFollowed, { 0: currentTrack })
        )
      }
    >
      {isChoice && (
        <KitSelect
          ariaLabel={title}
          value={shown}
          readOnly={saving.isPending}
          disabled={status.state.type === 'disabled'}
          options={availableTracks.map((track) => ({ value: track, label: say(TRACKS[track]) }))}
          onValueChange={(track) => track && track !== currentTrack && saving.dispatch(track)}
        />
      )}
    </SettingCard>
  );
}

/** The package manager brings what its repository has, when the user wishes. */
const isFromPackages = ({ manualUpdate }: UpdateStatus) => manualUpdate?.kind === 'package';

/** Its words come from the text around it. */
const UpdatesExternalLink = ({ url, ...words }: { url: string }) => (
  <a {...words} href={url} target="_blank" rel="noopener noreferrer" />
);

function AutomaticCard({ status }: { status: UpdateStatus }) {
  const say = useTranslate();
  const { title } = useSettingText('automatic-updates');
  const saving = useAction(useUpdates().updateStatus.setAutoUpdateWhenIdle);
  const isPossible = status.state.type !== 'disabled' && !isFromPackages(status);
  const [isOn] = saving.pendingArgs ?? [status.autoUpdateWhenIdle && isPossible];
  return (
    <SettingCard anchorId="automatic-updates" failure={saving.failure !== null && say(text.notSaved)}>
      <KitSwitch
        label={title}
        isChecked={isOn}
        isDisabled={saving.isPending || !isPossible}
        onToggle={saving.dispatch}
      />
    </SettingCard>
  );
}
