import { useEffect } from 'react';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useTeamBotsAvailable } from '../../../client/team/useTeamBotFacts.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitSwitch } from '../../../platform/app-kit/fields/KitSwitch.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { useSettingText } from '../../../settings-rows/anchors.ts';
import { text } from '../messages.ts';

export function TeamBotLinkPreviewsSetting() {
  const say = useTranslate();
  const { teamBotLinkPreview: store } = useClient();
  const { title } = useSettingText('team-bot-link-previews');
  const isAvailable = useTeamBotsAvailable();
  useEffect(() => {
    if (isAvailable) void store.load();
  }, [isAvailable, store]);
  const setting = shownValue(useStore(store.snapshots));
  const saving = useAction(store.setEnabled);
  if (!isAvailable || setting?.kind !== 'team') return null;
  return (
    <SettingCard anchorId="team-bot-link-previews" failure={saving.failure !== null && say(text.notSaved)}>
      <KitSwitch
        label={title}
        isChecked={setting.isEnabled}
        isDisabled={saving.isPending}
        onToggle={saving.dispatch}
      />
    </SettingCard>
  );
}
