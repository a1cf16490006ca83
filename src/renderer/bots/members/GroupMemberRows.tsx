import { useId } from 'react';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { DecisionButton } from '../../platform/app-kit/buttons/DecisionButton.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface RowButtonProps {
  'aria-label'?: string;
  onClick(): void;
  children: string;
}

export const RowButton = ({ onClick, ...props }: RowButtonProps) => (
  <DecisionButton
    {...props}
    about={props['aria-label']}
    size="sm"
    variant="secondary"
    tone="danger"
    className="tamb-group-member__button"
    onDecide={onClick}
  />
);

export interface GroupMemberRowsProps {
  agent: AgentRow;
  onRemove?: ((userId: number, displayName: string) => void) | undefined;
  onLeave?: (() => void) | undefined;
}

/** The people of a group chat. The first one created it, and can't leave or be removed. */
export function GroupMemberRows({ agent, onRemove, onLeave }: GroupMemberRowsProps) {
  const say = useTranslate();
  const listId = useId();
  return (agent.people ?? []).map((person, index) => {
    const { displayName, userId, isViewer } = person;
    const labelId = `${listId}-${index}`;
    const button = isViewer
      ? onLeave && <RowButton onClick={onLeave}>{say(text.leave)}</RowButton>
      : onRemove &&
        userId !== undefined && (
          <RowButton
            aria-label={say(text.removeNamed, { memberName: displayName })}
            onClick={() => onRemove(userId, displayName)}
          >
            {say(text.remove)}
          </RowButton>
        );
    return (
      <InfoPaneRow
        key={userId ?? labelId}
        labelledBy={labelId}
        lead={<PersonMonogramAvatar person={{ ...person, name: displayName }} sizePx={28} />}
        title={<span id={labelId}>{displayName}</span>}
        trailing={index > 0 && button}
      />
    );
  });
}
