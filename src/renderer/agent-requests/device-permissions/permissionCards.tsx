import type { ReactNode } from 'react';
import {
  AnswerNote,
  RequestCard,
  type RequestCardProps,
  RequestText,
} from '../../chat/answers/RequestCard.tsx';
import { SourceCard } from '../../chat/answers/SourceCard.tsx';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { deviceToolStateDisplay } from './stateDisplay.ts';
import { useDeviceToolPermission } from '../../client/integrations/useDeviceToolPermission.ts';

/** A system permission that a Bot needs. */
export interface DevicePermission {
  toolId: string;
  status: string;
  /** The Bot has asked again in a later entry. */
  superseded: boolean;
  machineLabel?: string;
}

export const PermissionOutcomeCard = ({
  name,
  icon,
  status,
}: {
  name: string;
  icon: ReactNode;
  status: string;
}) => <SourceCard name={`${status}: ${name}`} icon={icon} label={name} status={status} />;

const MAC_COPY = { settingsBody: text.settingsBody, unavailableText: text.needsMac };

interface LivePermissionCardProps extends Pick<RequestCardProps, 'icon' | 'title' | 'answer' | 'children'> {
  toolId: string;
  /** Shown after the button that takes the next step for the permission. */
  furtherActions?: (isReady: boolean) => ReactNode;
}

/** The permission as this computer has it now, and the one step that brings it further. */
export function LivePermissionCard({ toolId, furtherActions, children, ...card }: LivePermissionCardProps) {
  const say = useTranslate();
  const { state, command } = useDeviceToolPermission(toolId);
  const display = deviceToolStateDisplay(MAC_COPY, state);
  const { ref, accepts } = usePressGuard({ about: toolId });
  const step = display.kind === 'button' && (
    <Button
      ref={ref}
      variant="primary"
      disabled={command.isPending}
      isPending={command.isPending}
      onClick={(event) => accepts(event) && command.dispatch(display.does)}
    >
      {say(display.label)}
    </Button>
  );
  const line = display.kind === 'status' ? display.label : display.hint;
  const actions = (step || furtherActions) && (
    <>
      {step}
      {furtherActions?.(state === 'ready')}
    </>
  );
  return (
    <RequestCard {...card} isWaiting={display.kind === 'button'} actions={actions}>
      {children}
      {line && (
        <RequestText>
          <span role="status">{say(line)}</span>
        </RequestText>
      )}
      {command.failure !== null && <AnswerNote>{say(text.commandFailed)}</AnswerNote>}
    </RequestCard>
  );
}
