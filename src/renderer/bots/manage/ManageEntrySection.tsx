import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { CountBadge } from './learned-review/CountBadge.tsx';
import { useLearningsTabState } from './learned-review/reviewState.ts';
import { botManageEntryOf, useManageEntryFacts } from './manageEntry.ts';
import { text } from './messages.ts';
import { manageScreen, useProfileAutomationsOpener } from './lazyManageScreen.ts';

/** The info pane's row that opens the manage screen. Those who only use the Bot see what it knows there. */
export function ManageEntryRow({ agent, meta }: { agent: AgentRow; meta?: string | undefined }) {
  const say = useTranslate();
  const { manageStage } = useClient();
  const { isShown } = botManageEntryOf(agent, useManageEntryFacts());
  const openProfile = useProfileAutomationsOpener(agent.id);
  const { pendingCount } = useLearningsTabState(agent);
  if (!isShown && !openProfile) return null;
  return (
    <InfoPaneRow
      lead={<Icon name={isShown ? 'sliders' : 'book'} />}
      title={say(isShown ? text.manageBot : text.profile)}
      meta={meta || say(isShown ? text.manageDetail : text.profileDetail)}
      accessory={<CountBadge count={pendingCount} />}
      end="chevron"
      onHoverChange={() => void manageScreen.preload()}
      onOpen={() =>
        isShown ? manageStage.open(agent.id, pendingCount > 0 ? 'knowledge' : 'general') : openProfile?.()
      }
    />
  );
}

/** For a Bot that has no overview of its own. */
export function ManageEntrySection({ agent }: { agent: AgentRow }) {
  const { isShown } = botManageEntryOf(agent, useManageEntryFacts());
  const openProfile = useProfileAutomationsOpener(agent.id);
  return (
    (isShown || openProfile !== null) && (
      <div className="tamb-info-section">
        <InfoPaneCardList>
          <ManageEntryRow agent={agent} />
        </InfoPaneCardList>
      </div>
    )
  );
}
