import { useCallback, useEffect, useState } from 'react';
import type { QuickChatSnapshot } from '../../../contracts/bridges/quickChat.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import {
  SpotlightSettingsContext,
  useSpotlightSettingsCommands,
} from '../../client/preferences/useSpotlightSettingsCommands.ts';
import { quickChatStore } from '../../client/transport/quickChatLine.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';
import { ShortcutRecorder } from './ShortcutRecorder.tsx';

/** The keys that bring up a line to the main Bot. Where no application can hold keys, it says so. */
export function QuickChatSection() {
  const say = useTranslate();
  const store = quickChatStore();
  useExposedGate('tamb_desktop_spotlight');
  useEffect(() => void store.loadSettings(), [store]);
  const snapshot = shownValue(useStore(store.settings));
  if (!snapshot?.isAvailable && !snapshot?.isUnsupported) return null;
  return (
    <SpotlightSettingsContext value={store}>
      <SettingsSection anchorId="quick-chat" title={say(text.quickChat)}>
        {snapshot.isAvailable ? (
          <QuickChatSettings snapshot={snapshot} />
        ) : (
          <SettingLine label={say(text.openByShortcut)} description={say(text.unsupported)} />
        )}
      </SettingsSection>
    </SpotlightSettingsContext>
  );
}

function QuickChatSettings({ snapshot }: { snapshot: QuickChatSnapshot }) {
  const say = useTranslate();
  const { isEnabled, shortcut } = snapshot.settings;
  const { setEnabled, setShortcut, setRecording, isPending, failure } = useSpotlightSettingsCommands();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  const [isRecording, setIsRecording] = useState(false);
  const [isRefused, setIsRefused] = useState(false);
  const record = useCallback(
    (next: boolean) => {
      setIsRecording(next);
      setIsRefused(false);
      setRecording(next);
    },
    [setRecording],
  );
  const hint = isRecording && say(isRefused ? text.needsModifier : text.pressKeys);
  const trouble = (failure !== null && say(text.notSaved)) || (snapshot.isShortcutTaken && say(text.isTaken));
  return (
    <>
      <SettingLine
        label={say(text.openByShortcut)}
        description={say(text.openByShortcutDetail)}
        failure={!isEnabled && failure !== null && say(text.notSaved)}
      >
        <KitSwitch
          label={say(text.openByShortcut)}
          isChecked={isEnabled}
          isDisabled={isPending}
          onToggle={() => setEnabled(!isEnabled)}
        />
      </SettingLine>
      {isEnabled && (
        <SettingLine
          label={say(text.shortcut)}
          description={hint || undefined}
          failure={!isRecording && trouble}
        >
          <ShortcutRecorder
            {...{ shortcut, isMac, isRecording }}
            onRecording={record}
            onRefused={() => setIsRefused(true)}
            onRecorded={setShortcut}
          />
        </SettingLine>
      )}
    </>
  );
}
