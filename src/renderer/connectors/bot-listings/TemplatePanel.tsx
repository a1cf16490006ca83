import { type ReactNode, useState } from 'react';
import type { TemplateExportPayload } from '../../../contracts/host/botTemplates.ts';
import { visibleLineOf } from '../../chat/answers/visibleText.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';

// All of this is a stranger's writing. It is shown as plain text, and what a Bot would obey is shown whole.

export type TemplateView = TemplateExportPayload['view'];

const SECTIONS = ['instructions', 'memories', 'skills', 'routines', 'integrations'] as const;
export type TemplateSection = (typeof SECTIONS)[number];

const countsOf = ({ instructions, description, memory, skills, routines, plugins }: TemplateView) => ({
  instructions: instructions || description ? 1 : 0,
  memories: memory.length,
  skills: skills.length,
  routines: routines.length,
  integrations: plugins.length,
});

interface TemplateSectionNavProps {
  template: TemplateView;
  selected: TemplateSection;
  onSelect(section: TemplateSection): void;
}

/** The sections that hold something. */
function TemplateSectionNav({ template, selected, onSelect }: TemplateSectionNavProps) {
  const say = useTranslate();
  const counts = countsOf(template);
  return (
    <nav aria-label={say(text.contents)}>
      {SECTIONS.filter((section) => counts[section] > 0).map((section) => (
        <button
          key={section}
          type="button"
          data-marketplace-section={section}
          aria-current={section === selected ? 'true' : undefined}
          onClick={() => onSelect(section)}
        >
          <KitText weight="medium">{say(text[section])}</KitText>
          <KitText level="label" color="tertiary">
            {say(text[`${section}Hint`])}
          </KitText>
        </button>
      ))}
    </nav>
  );
}

interface Item {
  name: string;
  description?: string;
}

function TemplateSectionContent({ section, template }: { section: TemplateSection; template: TemplateView }) {
  const { instructions, description, memory, skills, routines, plugins } = template;
  if (section === 'instructions') return <WholeText form="prose">{instructions || description}</WholeText>;
  const items: readonly Item[] = {
    memories: memory.map(({ content }) => ({ name: content })),
    skills,
    routines,
    integrations: plugins,
  }[section];
  return (
    <div className="tamb-settings-section__card">
      {items.map((item, at) => (
        <SettingLine
          key={at}
          label={visibleLineOf(item.name)}
          description={item.description && visibleLineOf(item.description)}
        />
      ))}
    </div>
  );
}

/** What a template holds, a section at a time. */
export function TemplatePanel({ template }: { template: TemplateView }): ReactNode {
  const say = useTranslate();
  const counts = countsOf(template);
  const [chosen, setChosen] = useState<TemplateSection>('instructions');
  const selected = counts[chosen] > 0 ? chosen : SECTIONS.find((section) => counts[section] > 0);
  if (!selected)
    return (
      <KitText as="p" color="secondary">
        {say(text.empty)}
      </KitText>
    );
  return (
    <div className="tamb-listing-template">
      <TemplateSectionNav {...{ template, selected }} onSelect={setChosen} />
      <section aria-label={say(text[selected])}>
        <TemplateSectionContent section={selected} template={template} />
      </section>
    </div>
  );
}
