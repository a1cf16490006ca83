import { useId } from 'react';
import type { Skill } from '../../../../contracts/coordinator/skill.ts';
import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { foldText } from '../../../../foundation/searchWords.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { PluginsGrid, PluginsGroup } from '../../grid/PluginsGroup.tsx';
import { useMarketplace } from '../marketplaceContext.ts';
import { text } from '../messages.ts';
import { PluginsRow } from './PluginsRow.tsx';

export function useBotSkills(agentId: string): readonly Skill[] | undefined {
  const { workflows } = useClient();
  return useStoreSelector(workflows.snapshotsFor(agentId), shownValue);
}

/** The skills that the open Bot can use. */
export function BotSkillsList({ agentId, query = '' }: { agentId: string; query?: string }) {
  const { say, locale } = useTexts();
  const { open } = useMarketplace();
  const titleId = useId();
  const wanted = foldText(query.trim(), locale);
  const skills = useBotSkills(agentId)?.filter(({ name }) => foldText(name, locale).includes(wanted));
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
