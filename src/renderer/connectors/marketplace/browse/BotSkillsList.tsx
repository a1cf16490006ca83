import { useId } from 'react';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import { foldText } from '../../../../foundation/searchWords.ts';
import { useSkillsRefresh } from '../../../client/skills/useSkillsRefresh.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { PluginsGrid, PluginsGroup } from '../grid/PluginsGroup.tsx';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from './messages.ts';
import { PluginsRow } from './PluginsRow.tsx';

const noBot: CellView<ReadState<readonly Skill[]>> = createCell({ status: 'empty' });

export function useBotSkills(agentId: string | null): readonly Skill[] | undefined {
  const { workflows } = useClient();
  const skills = useStoreSelector(agentId === null ? noBot : workflows.snapshotsFor(agentId), shownValue);
  useSkillsRefresh(skills ? null : agentId);
  return skills;
}

/** The skills that a query finds, by their title or by their own name. */
export function useFoundSkills(agentId: string | null, query: string): readonly Skill[] {
  const { locale } = useTexts();
  const wanted = foldText(query.trim(), locale);
  return (
    useBotSkills(agentId)?.filter(({ name }) =>
      [skillTitleOf(name, locale), name].some((one) => foldText(one, locale).includes(wanted)),
    ) ?? []
  );
}

/** Skills that the open Bot can use. */
export function BotSkillsList({ skills }: { skills: readonly Skill[] | undefined }) {
  const { say, locale } = useTexts();
  const { open } = useMarketplace();
  const titleId = useId();
  if (!skills?.length) return null;
  return (
    <PluginsGroup title={say(text.skills)} titleId={titleId}>
      <PluginsGrid labelledBy={titleId} isFullWidth>
        {skills.map(({ id, name, description, source }) => (
          <PluginsRow
            key={id}
            icon={
              <span className="tamb-plugins-row__tile">
                <Icon name="book" size="md" />
              </span>
            }
            name={skillTitleOf(name, locale)}
            badge={source === 'template' && <small>{say(text.fromTemplate)}</small>}
            subtitle={description}
            onOpen={() => open({ kind: 'skill', workflowId: id })}
          />
        ))}
      </PluginsGrid>
    </PluginsGroup>
  );
}
