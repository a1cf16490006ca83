import { useAction } from '../../client/actions/useAction.ts';
import { useOwnBotMemories, useSharedBotMemories } from '../../client/directory/useBotMemories.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { DecisionButton } from '../../platform/app-kit/buttons/DecisionButton.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { memoryGroupsOf } from './memoryGroups.ts';
import { MemoryGroups } from './MemoryGroups.tsx';
import { text } from './messages.ts';

/** What the Bot remembers of the viewer alone, with the way to the team's memories. */
export function MemoriesTab({ agent, onOpenShared }: { agent: AgentRow; onOpenShared(): void }) {
  const { say, locale } = useTexts();
  const showToast = useShowToast();
  const { orvoBotMemories, botReview } = useClient();
  const own = useOwnBotMemories(agent.id);
  const shared = useSharedBotMemories(agent.id);
  const teamTexts = new Set(shownValueOf(shared)?.learned.map((fact) => fact.text));
  const promotion = useAction(async (factId: string) => {
    try {
      const { created, alreadyInTeam } = await orvoBotMemories.promoteToTeam(agent.id, [factId]);
      botReview.refreshMemories(agent.id);
      const end =
        created.length > 0 ? text.shared : alreadyInTeam.length > 0 ? text.alreadyShared : text.keptPrivate;
      showToast({
        kind: end === text.keptPrivate ? 'info' : 'success',
        text: say(end, { name: agent.name }),
      });
    } catch (error) {
      captureError(error, { area: 'bot-memories', level: 'warning' });
      showToast({ kind: 'error', text: say(text.notShared) });
    }
  });
  const empty = <InfoPaneEmptyCopy>{say(text.noOwnMemories)}</InfoPaneEmptyCopy>;
  return (
    <>
      <section>
        <KitText as="h3" level="label" color="tertiary">
          {say(text.ownMemories)}
        </KitText>
        {own.row({
          empty,
          value: (memories) =>
            memories.length === 0 ? (
              empty
            ) : (
              <MemoryGroups
                label={say(text.ownMemories)}
                groups={memoryGroupsOf(memories, { locale, undated: say(text.undated) })}
                renderAction={({ key, text: memory }) => {
                  const isShared = teamTexts.has(memory);
                  return (
                    <DecisionButton
                      about={key}
                      size="sm"
                      isPending={promotion.pendingArgs?.[0] === key}
                      heldReason={isShared ? say(text.hasMemory) : undefined}
                      onDecide={() => promotion.dispatch(key)}
                    >
                      {say(isShared ? text.isShared : text.shareWithTeam)}
                    </DecisionButton>
                  );
                }}
              />
            ),
        })}
      </section>
      {shared.row({
        value: ({ memoryCount }) => (
          <SetupSection
            label={say(text.teamMemories)}
            rows={[
              <InfoPaneRow
                key="shared"
                lead={<Icon name="people" />}
                title={say(text.teamMemories)}
                meta={say(text.teamMemoryCount, { count: memoryCount })}
                end="chevron"
                paneKey="shared-memories"
                onOpen={onOpenShared}
              />,
            ]}
          />
        ),
      })}
    </>
  );
}

export function SharedMemories({ agent }: { agent: AgentRow }) {
  const { say, locale } = useTexts();
  const empty = <InfoPaneEmptyCopy>{say(text.noTeamMemories)}</InfoPaneEmptyCopy>;
  return useSharedBotMemories(agent.id).panel({
    empty,
    value: ({ learned }) =>
      learned.length === 0 ? (
        empty
      ) : (
        <MemoryGroups
          label={say(text.teamMemories)}
          groups={memoryGroupsOf(learned, { locale, undated: say(text.undated) })}
        />
      ),
  });
}
