import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { useToastOnceClosed } from '../../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitInput } from '../../../platform/app-kit/fields/KitInput.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useSettingText } from '../../../settings-rows/anchors.ts';
import { settingsFailureText } from '../../../settings-rows/notices.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { text } from '../messages.ts';
import { useProfileEdits } from './useProfileEdits.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

/** Enter saves, and so does leaving the field. A name that wasn't saved stays in it, for another try. */
export function NameSetting({ name }: { name: string }) {
  const [typed, setTyped] = useState<string | null>(null);
  const say = useTranslate();
  const saving = useAction(useProfileEdits().saveName);
  const toastOnceClosed = useToastOnceClosed();
  const unsaved = useRef('');
  const tellUnsaved = () => {
    if (unsaved.current !== '') toastOnceClosed(say(text.notSaved), unsaved.current);
  };
  const save = async () => {
    if (typed === null || saving.isPending) return;
    const wanted = typed.trim();
    // Another try may still work.
    unsaved.current = '';
    const isSettled = wanted === '' || wanted === name || (await saving.attempt(wanted));
    unsaved.current = isSettled ? '' : wanted;
    if (isSettled) setTyped(null);
    else tellUnsaved();
  };
  const [account] = useState(useClient().accountScope);
  // Closing the settings also leaves the field, perhaps just before a save fails or just after. If a key, a mouse
  // button or a notification closes them, the field still has the focus.
  const leave = useEffectEvent(() => {
    if (unsaved.current !== '') tellUnsaved();
    else if (!account.aborted) void save();
  });
  useEffect(() => () => leave(), []);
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
        // A glance at another window doesn't end the edit: others would read half a name.
        onBlur={({ currentTarget }) => document.activeElement !== currentTarget && void save()}
        onKeyDown={(event) => {
          if (isComposingKey(event.nativeEvent)) return;
          if (event.key === 'Enter') void save();
          if (event.key !== 'Escape' || typed === null) return;
          // The first Escape takes back what was typed; only the next one closes the settings.
          event.stopPropagation();
          unsaved.current = '';
          setTyped(null);
        }}
      />
    </SettingCard>
  );
}
