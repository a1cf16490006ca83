import { THREADS_GATE } from '../../client/activity/threadMarks.ts';
import { useFeatureGate } from '../../client/experiments/featureGates.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

export function ThreadsSection() {
  const say = useTranslate();
  const { uiState } = useClient();
  const isSideBySide = useStore(uiState.isThreadSideBySideOptIn);
  const isPeekOn = useStore(uiState.isTasksPeekOn);
  if (!useFeatureGate(THREADS_GATE)) return null;
  return (
    <SettingsSection anchorId="threads" title={say(text.threads)}>
      <SettingLine label={say(text.threadsBeside)} description={say(text.threadsBesideDetail)}>
        <KitSwitch
          label={say(text.threadsBeside)}
          isChecked={isSideBySide}
          onToggle={uiState.setThreadSideBySideOptIn}
        />
      </SettingLine>
      <SettingLine label={say(text.tasksPeek)} description={say(text.tasksPeekDetail)}>
        <KitSwitch label={say(text.tasksPeek)} isChecked={isPeekOn} onToggle={uiState.setTasksPeekOn} />
      </SettingLine>
    </SettingsSection>
  );
}
