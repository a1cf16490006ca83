import { useId } from 'react';
import { useStillness } from '../../../foundation/page/stillness.ts';
import { PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { photoSourceOf } from '../../avatars/photoSource.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

interface RowButtonProps {
  'aria-label'?: string;
  onClick(): void;
  children: string;
}

/** When somebody else removes a member just before, the next row's button comes under the pointer. */
export function RowButton({ onClick, ...props }: RowButtonProps) {
  const { ref, accepts } = useStillness({ about: props['aria-label'] });
  return (
    <Button
      {...props}
      ref={ref}
      size="sm"
      variant="secondary"
      tone="danger"
      className="tamb-group-member__button"
      onClick={(press) => accepts(press) && onClick()}
    />
  );
}

export interface GroupMemberRowsProps {
  agent: AgentRow;
  onRemove?: ((userId: number, displayName: string) => void) | undefined;
  onLeave?: (() => void) | undefined;
}

/** The people of a group chat. The first has made it, and stays. */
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
        lead={
          <PersonMonogramAvatar
            person={{ name: displayName, avatarDataUrl: photoSourceOf(person) }}
            sizePx={28}
          />
        }
        title={<span id={labelId}>{displayName}</span>}
        trailing={index > 0 && button}
      />
    );
  });
}
