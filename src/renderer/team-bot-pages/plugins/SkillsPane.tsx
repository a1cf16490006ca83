import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { text } from './messages.ts';
import { type PaneProps, titleOf } from './pane.ts';

const SkillsList = ({ skills }: { skills: readonly { name: string; description?: string }[] }) => {
  const { say, locale } = useTexts();
  return (
    <SetupSection
      label={say(text.skills)}
      rows={skills.map(({ name, description }) => (
        <InfoPaneRow
          key={name}
          lead={<Icon name="book" />}
          title={skillTitleOf(name, locale)}
          meta={description}
          wrap="meta"
        />
      ))}
    />
  );
};

export function SkillsPane({ pane, go }: PaneProps) {
  const say = useTranslate();
  if (pane.kind === 'plugin-skills' && pane.plugin) {
    const { plugin, pluginId, from } = pane;
    return (
      <>
        <SetupHeader
          title={say(text.skillsOf, { name: titleOf(plugin) })}
          back={{ onBack: () => go({ kind: 'plugin', pluginId, from }) }}
        />
        <SetupBody>
          <SkillsList skills={plugin.skills} />
        </SetupBody>
      </>
    );
  }
  if (pane.kind !== 'catalog-skills' || !pane.entry) return null;
  const { entry, entryId, from } = pane;
  return (
    <>
      <SetupHeader
        title={say(text.skillsOf, { name: entry.displayName })}
        back={{ onBack: () => go({ kind: 'catalog', entryId, from }) }}
      />
      <SetupBody>
        <SkillsList skills={entry.skills} />
      </SetupBody>
    </>
  );
}
