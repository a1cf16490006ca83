import { useState } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { useSettingText } from '../../../settings-rows/anchors.ts';
import { settingsFailureText } from '../../../settings-rows/notices.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { useProfileEdits } from './useProfileEdits.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

/** Enter saves, and so does leaving the field. A name that wasn't saved stays in it, for another try. */
export function NameSetting({ name }: { name: string }) {
  const [typed, setTyped] = useState<string | null>(null);
  const saving = useAction(useProfileEdits().saveName);
  const save = async () => {
    if (typed === null || saving.isPending) return;
    const wanted = typed.trim();
    if (wanted === '' || wanted === name || (await saving.attempt(wanted))) setTyped(null);
  };
  return (
    <SettingCard
      anchorId="account-name"
      failure={typed !== null && saving.failure !== null && settingsFailureText(saving.failure)}
    >
      <KitInput
        className="tamb-account-name"
        aria-label={useSettingText('account-name').title}
        autoComplete="off"
        spellCheck={false}
        value={typed ?? name}
        readOnly={saving.isPending}
        onChange={({ target }) => setTyped(target.value)}
        onBlur={() => void save()}
        onKeyDown={(event) => {
          if (isComposingKey(event.nativeEvent)) return;
          if (event.key === 'Enter') void save();
          if (event.key !== 'Escape' || typed === null) return;
          // The first Escape takes back what was typed; only the next one closes the settings.
          event.stopPropagation();
          setTyped(null);
        }}
      />
    </SettingCard>
  );
}
