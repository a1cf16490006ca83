import type { ReactNode } from 'react';
import { type RecipeRoutine, triggerOfRoutine } from '../../../../foundation/model/bots/botRecipe.ts';
import type { BotTemplate } from '../../../../foundation/model/bots/botTemplate.ts';
import { visibleLineOf } from '../../../chat/answers/visibleText.ts';
import { WholeText } from '../../../chat/answers/WholeText.tsx';
import { PluginIcon } from '../../../connectors/catalog/PluginIcon.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitList } from '../../../platform/app-kit/surface/KitList.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import { describeRoutineTrigger } from '../../../routines/triggers/describeRoutineTrigger.ts';
import { useViewpoint } from '../../../routines/useViewpoint.ts';
import { contextOf } from './contextOf.ts';
import { text } from './messages.ts';
import { type DetailsPane, paneKeyOf, sectionsOf } from './panes.ts';

// All of this may be a stranger's writing. It is shown as plain text, and what a Bot would obey is shown whole.

export interface PageProps {
  template: BotTemplate;
  onOpen(pane: DetailsPane): void;
}

const SECTION_ICONS = { context: 'book-open', routines: 'clock', integrations: 'plug' } as const;

const RowIcon = ({ name }: { name: IconName }) => (
  <span className="tamb-template-details__icon">
    <Icon name={name} />
  </span>
);

interface PaneRowProps extends Pick<PageProps, 'onOpen'> {
  pane: DetailsPane;
  icon: IconName;
  /**
   * The author's text must go through `visibleLineOf` first. The app's own must not, since it may hold direction marks.
   */
  label: string;
  description?: string | undefined;
}

const PaneRow = ({ pane, icon, label, description, onOpen }: PaneRowProps) => (
  <KitRow
    data-details-pane={paneKeyOf(pane)}
    isListed
    icon={<RowIcon name={icon} />}
    title={label}
    detail={description}
    trailing={<Icon name="chevron-right" color="tertiary" />}
    onOpen={() => onOpen(pane)}
  />
);

const Labelled = ({ label, children }: { label: string; children: ReactNode }) => (
  <section className="tamb-template-details__part">
    <KitText as="h3" level="label" color="tertiary">
      {label}
    </KitText>
    {children}
  </section>
);

export function SectionRows({ template, onOpen }: PageProps) {
  const texts = useTexts();
  const { say, locale } = texts;
  const { routines = [], plugins = [] } = template;
  const contents = {
    context: contextOf(template, texts),
    routines: routines.map(({ name }) => visibleLineOf(name)),
    integrations: plugins.map(({ name }) => visibleLineOf(name)),
  };
  const list = new Intl.ListFormat(locale, { type: 'unit', style: 'short' });
  const sections = sectionsOf(template);
  if (sections.length === 0) return null;
  return (
    <KitList layout="media">
      {sections.map((kind) => (
        <PaneRow
          key={kind}
          pane={{ kind }}
          icon={SECTION_ICONS[kind]}
          label={say(text[kind])}
          description={list.format(contents[kind])}
          onOpen={onOpen}
        />
      ))}
    </KitList>
  );
}

export function ContextPage({ template: { instructions, memory = [], skills = [] }, onOpen }: PageProps) {
  const say = useTranslate();
  return (
    <>
      {instructions && (
        <Labelled label={say(text.instructions)}>
          <WholeText form="prose">{instructions}</WholeText>
        </Labelled>
      )}
      {memory.length > 0 && (
        <Labelled label={say(text.memories)}>
          <KitList layout="media">
            {memory.map(({ content }, key) => (
              <PaneRow
                key={key}
                pane={{ kind: 'memory', key }}
                icon="brain"
                label={visibleLineOf(content)}
                onOpen={onOpen}
              />
            ))}
          </KitList>
        </Labelled>
      )}
      {skills.length > 0 && (
        <Labelled label={say(text.skills)}>
          <KitList layout="media">
            {skills.map(({ name, description }, key) => (
              <PaneRow
                key={key}
                pane={{ kind: 'skill', key }}
                icon="book"
                label={visibleLineOf(name)}
                description={description && visibleLineOf(description)}
                onOpen={onOpen}
              />
            ))}
          </KitList>
        </Labelled>
      )}
    </>
  );
}

/** A trigger is put in words here, as it would run: what its author calls it could say anything. */
function useTriggerWords(): (routine: RecipeRoutine) => string {
  const texts = useTexts();
  const viewpoint = useViewpoint();
  const triggerDescription = texts.say(text.unknownTrigger);
  return (routine) =>
    describeRoutineTrigger(texts, { trigger: triggerOfRoutine(routine), triggerDescription }, viewpoint);
}

export function RoutinesPage({ template: { routines = [] }, onOpen }: PageProps) {
  const triggerWordsOf = useTriggerWords();
  return (
    <KitList layout="media">
      {routines.map((routine, key) => (
        <PaneRow
          key={key}
          pane={{ kind: 'routine', key }}
          icon="clock"
          label={visibleLineOf(routine.name)}
          description={visibleLineOf(triggerWordsOf(routine))}
          onOpen={onOpen}
        />
      ))}
    </KitList>
  );
}

export const IntegrationsPage = ({ template: { plugins = [] } }: PageProps) => (
  <KitList layout="media">
    {plugins.map(({ pluginId, name, description }, key) => (
      <KitRow
        key={key}
        isListed
        icon={<PluginIcon pluginId={pluginId} name={visibleLineOf(name)} size={32} />}
        title={visibleLineOf(name)}
        detail={visibleLineOf(description)}
      />
    ))}
  </KitList>
);

export interface TemplateItem {
  name?: string;
  description?: string;
  content: string;
  routine?: RecipeRoutine;
}

export function itemOf(
  { memory, skills, routines }: BotTemplate,
  pane: DetailsPane,
): TemplateItem | undefined {
  if (pane.kind === 'memory') return memory?.[pane.key];
  if (pane.kind === 'skill') return skills?.[pane.key];
  const routine = pane.kind === 'routine' ? routines?.[pane.key] : undefined;
  return routine && { ...routine, content: routine.body, routine };
}

export function ItemPage({ item: { description, content, routine } }: { item: TemplateItem }) {
  const say = useTranslate();
  const triggerWordsOf = useTriggerWords();
  return (
    <>
      {routine && (
        <Labelled label={say(text.trigger)}>
          <WholeText form="prose">{triggerWordsOf(routine)}</WholeText>
        </Labelled>
      )}
      {description && (
        <Labelled label={say(text.description)}>
          <WholeText form="prose">{description}</WholeText>
        </Labelled>
      )}
      <Labelled label={say(text.content)}>
        <WholeText form="prose">{content}</WholeText>
      </Labelled>
    </>
  );
}
