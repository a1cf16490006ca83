import { useEffect, useId, useRef, useState } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { type NextStep, useTeamBotSetupSuggestions } from './useTeamBotSetupSuggestions.ts';

const ROW_PX = 44;

/** What the Bot's managers could do next. */
export function NextSteps({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const section = useRef<HTMLElement>(null);
  const { uiState, reports } = useClient();
  const known = useTeamBotSetupSuggestions(agent);
  const steps = known ?? [];
  const countBefore = useStore(uiState.nextStepCounts).get(agent.id) ?? 0;
  /** Several Bots are offered the same step. */
  const keyOf = (step: NextStep) => `${agent.id} ${step.id}`;
  const [leaving, setLeaving] = useState<readonly string[]>([]);
  const shownCount = steps.length;
  const tell = (action: 'shown' | 'clicked' | 'submitted', step: NextStep) => {
    const [row, position] = [step.reportedAs, steps.indexOf(step) + 1];
    if (row) reports.reportBotSuggestions({ action, agentId: agent.id, row, position, shownCount });
  };
  const told = useRef(new Set<string>());
  useEffect(() => {
    if (known && shownCount !== countBefore) uiState.noteNextStepCount(agent.id, shownCount);
    for (const step of steps) {
      if (!told.current.has(keyOf(step))) tell('shown', step);
      told.current.add(keyOf(step));
    }
  });
  if (!known && countBefore > 0)
    return (
      <InfoPaneSection heading={say(text.nextSteps)} headingId={headingId}>
        <div style={{ height: countBefore * ROW_PX }} />
      </InfoPaneSection>
    );
  if (shownCount === 0) return null;
  const hide = () => {
    uiState.dismissBotSuggested();
    reports.reportBotSuggestions({
      action: 'hidden',
      agentId: agent.id,
      hiddenCount: shownCount,
      shownCount,
    });
  };
  return (
    <InfoPaneSection
      ref={section}
      heading={say(text.nextSteps)}
      headingId={headingId}
      headingTrailing={
        <Button variant="ghost" size="xs" aria-label={say(text.hideLabel)} onClick={hide}>
          {say(text.hide)}
        </Button>
      }
    >
      <InfoPaneCardList labelledBy={headingId}>
        {steps.map((step) => (
          <InfoPaneRow
            key={step.id}
            lead={<Icon name={step.icon} />}
            title={step.title}
            isExiting={leaving.includes(keyOf(step))}
            onExitEnd={() => {
              setLeaving((keys) => keys.filter((key) => key !== keyOf(step)));
              uiState.retireBotSuggestion(agent.id, step.id);
            }}
            onOpen={() => {
              tell('clicked', step);
              step.run(() => tell('submitted', step));
            }}
            trailing={
              <IconButton
                // A user who puts them all off keeps pressing while the next one comes under the pointer.
                data-step
                icon="x"
                size="sm"
                rounded
                variant="ghost"
                aria-label={say(text.notNow, { step: step.title })}
                onClick={() => {
                  setLeaving((keys) => [...keys, keyOf(step)]);
                  section.current?.focus();
                }}
              />
            }
          />
        ))}
      </InfoPaneCardList>
    </InfoPaneSection>
  );
}
