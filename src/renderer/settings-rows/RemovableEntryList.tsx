import { DecisionButton } from '../platform/app-kit/buttons/DecisionButton.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { SettingLine } from './SettingLine.tsx';

export interface RemovableEntryListProps {
  id: string;
  label: string;
  entries: readonly { key: string; name: string; detail?: string | undefined }[];
  removal: { isPending: boolean; hasFailed: boolean; run(key: string): void };
}

export function RemovableEntryList({ id, label, entries, removal }: RemovableEntryListProps) {
  const say = useTranslate();
  return (
    <div id={id} role="group" aria-label={label}>
      {entries.map(({ key, name, detail }) => (
        <SettingLine key={key} label={<bdi>{name}</bdi>} description={detail && <bdi>{detail}</bdi>}>
          <DecisionButton
            about={key}
            variant="ghost"
            aria-label={say(text.removeNamed, { name })}
            isPending={removal.isPending}
            onDecide={() => removal.run(key)}
          >
            {say(text.remove)}
          </DecisionButton>
        </SettingLine>
      ))}
      {removal.hasFailed && <SettingLine failure={say(text.notRemoved)} />}
    </div>
  );
}
