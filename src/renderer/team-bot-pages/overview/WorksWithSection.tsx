import { use, useId } from 'react';
import { ManageEntryRow } from '../../bots/manage/ManageEntrySection.tsx';
import { useBotManageReadsRefresh } from '../../bots/manage/readiness.ts';
import { useServiceAccountsShown } from '../../bots/manage/connectors/useServiceAccountsShown.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { shareSummaryLineOf, useTeamBotShareSummary } from '../contents/shareSummary.ts';
import { serviceAccountNamesOf, serviceAccountTilesOf } from '../service-accounts/tiles.ts';
import { text } from './messages.ts';

/** What the Bot carries, and whose accounts it works with. */
export function WorksWithSection({ agent }: { agent: AgentRow }) {
  const { say } = useTexts();
  const headingId = useId();
  const { name } = useAgentLabel(agent);
  const openTeamBot = use(ShellActionsContext)?.openTeamBot;
  const canManage = canManageBot(agent);
  useBotManageReadsRefresh(agent, true);
  const summary = shownValueOf(useTeamBotShareSummary(agent));
  return (
    <InfoPaneSection
      heading={say(text.works)}
      headingId={headingId}
      headingTrailing={
        openTeamBot && (
          <Button
            variant="ghost"
            size="xs"
            aria-label={say(canManage ? text.setUpNamed : text.detailsNamed, { name })}
            onClick={() => openTeamBot({ agentId: agent.id, panel: 'details' })}
          >
            {say(canManage ? text.setUp : text.details)}
          </Button>
        )
      }
    >
      <InfoPaneCardList labelledBy={headingId}>
        <ManageEntryRow agent={agent} meta={summary && shareSummaryLineOf(say, summary)} />
        {openTeamBot && (
          <ServiceAccountsRow
            agent={agent}
            onOpen={() => openTeamBot({ agentId: agent.id, panel: 'service-accounts' })}
          />
        )}
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}

export function ServiceAccountsRow({ agent, onOpen }: { agent: AgentRow; onOpen(): void }) {
  const { say, locale } = useTexts();
  const isShown = useServiceAccountsShown(canManageBot(agent));
  const listing = useTeamBotAccess(isShown ? agent.id : null).pluginsAccess.known;
  if (!isShown) return null;
  const names = listing && serviceAccountNamesOf(serviceAccountTilesOf(listing, []), locale);
  return (
    <InfoPaneRow
      lead={<Icon name="key" />}
      title={say(text.serviceAccounts)}
      meta={names === '' ? say(text.noServiceAccounts) : names}
      end="chevron"
      paneKey="team-service-accounts"
      onOpen={onOpen}
    />
  );
}
