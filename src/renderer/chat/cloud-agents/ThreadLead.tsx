import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { CloudAgentMark } from '../entry-views/system-events/CloudAgentPeer.tsx';

export interface ThreadLeadProps {
  /** Absent for a thread that isn't a cloud agent's. */
  cloudAgentBcId?: string | undefined;
  isWorking: boolean;
  name: string;
}

/** What a row of threads begins with. */
export function ThreadLead({ cloudAgentBcId, isWorking, name }: ThreadLeadProps) {
  if (isWorking)
    return (
      <span data-thread-lead="working">
        <KitSpinner size="md" />
      </span>
    );
  if (!cloudAgentBcId)
    return (
      <span data-thread-lead="idle">
        <Icon name="chat-bubble" aria-hidden />
      </span>
    );
  return (
    <span data-thread-lead="cloud-agent" title={name}>
      <CloudAgentMark sizePx={16} />
    </span>
  );
}
