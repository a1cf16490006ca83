import { useEffect, useState } from 'react';
import { useAction } from '../../client/actions/useAction.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitSwitch } from '../../platform/app-kit/fields/KitSwitch.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useSettingText } from '../../settings-rows/anchors.ts';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { text } from './messages.ts';

const spellCheckRead = { name: 'spell-check', copy: text.settingUnread };

export function SpellCheckSetting() {
  const say = useTranslate();
  const { title } = useSettingText('spell-check');
  const { spellCheck: store, desktop } = useClient();
  const [hasDictionary, setHasDictionary] = useState(true);
  useEffect(() => {
    void store.load();
    reportOutcome('spelling', desktop.hasSpellingDictionary().then(setHasDictionary));
  }, [store, desktop]);
  const read = useStoreRead(spellCheckRead, store.snapshots, () => void store.refresh());
  const saving = useAction(store.setEnabled);
  return read.row({
    value: (isOn) => (
      <SettingCard
        anchorId="spell-check"
        description={isOn && !hasDictionary && say(text.noDictionary)}
        failure={saving.failure !== null && say(text.notSaved)}
      >
        <KitSwitch
          label={title}
          isChecked={isOn}
          isDisabled={saving.isPending}
          onToggle={() => saving.dispatch(!isOn)}
        />
      </SettingCard>
    ),
  });
}
