import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { text } from './messages.ts';

export function SkillsRow({ count, onOpen }: { count: number; onOpen(): void }) {
  const say = useTranslate();
  if (count === 0) return null;
  const row = (
    <InfoPaneRow
      key="skills"
      lead={<Icon name="book" />}
      title={say(text.skills)}
      meta={say(text.skillCount, { count })}
      end="chevron"
      paneKey="skills"
      onOpen={onOpen}
    />
  );
  return <SetupSection label={say(text.skills)} rows={[row]} />;
}
