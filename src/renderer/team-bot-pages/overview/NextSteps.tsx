import { useId, useRef, useState } from 'react';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList, InfoPaneSection } from '../../platform/app-kit/info-pane/sections.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { useTeamBotSetupSuggestions } from './useTeamBotSetupSuggestions.ts';

/** What the Bot's managers could do next. */
export function NextSteps({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const headingId = useId();
  const section = useRef<HTMLElement>(null);
  const { uiState } = useClient();
  const steps = useTeamBotSetupSuggestions(agent);
  const [leavingId, setLeavingId] = useState<string | null>(null);
  if (steps.length === 0) return null;
  return (
    <InfoPaneSection
      ref={section}
      heading={say(text.nextSteps)}
      headingId={headingId}
      headingTrailing={
        <Button
          variant="ghost"
          size="xs"
          aria-label={say(text.hideLabel)}
          onClick={uiState.dismissBotSuggested}
        >
          {say(text.hide)}
        </Button>
      }
    >
      <InfoPaneCardList labelledBy={headingId}>
        {steps.map(({ id, icon, title, run }) => (
          <InfoPaneRow
            key={id}
            lead={<Icon name={icon} />}
            title={title}
            isExiting={id === leavingId}
            onExitEnd={() => {
              setLeavingId(null);
              uiState.retireBotSuggestion(agent.id, id);
            }}
            onOpen={run}
            trailing={
              <IconButton
                icon="x"
                size="sm"
                rounded
                variant="ghost"
                aria-label={say(text.notNow, { step: title })}
                onClick={() => {
                  setLeavingId(id);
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
