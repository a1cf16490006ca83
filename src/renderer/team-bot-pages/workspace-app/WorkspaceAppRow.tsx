import type { ReactNode } from 'react';
import { KitRow } from '../../platform/app-kit/rows/KitRow.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitStatusDot } from '../../platform/app-kit/status/status.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';

export interface WorkspaceAppRowProps {
  icon: ReactNode;
  name: string;
  /** How the app stands, in words. */
  status: string;
  isBusy?: boolean;
  needsAttention?: boolean;
  /** Marks the row, so that the focus finds back to it. */
  paneKey?: string;
  onOpen?: (() => void) | undefined;
}

/** A Bot's app in one workspace service, as a row that leads to its dialog. */
export const WorkspaceAppRow = ({
  icon,
  name,
  status,
  isBusy = false,
  needsAttention = false,
  paneKey,
  onOpen,
}: WorkspaceAppRowProps) => (
  <KitRow
    isListed
    icon={icon}
    title={name}
    detail={status}
    data-details-pane={paneKey}
    {...(onOpen && { onOpen })}
    trailing={
      <>
        {isBusy && <KitSpinner size="sm" />}
        {needsAttention && <KitStatusDot status="needs-attention" />}
        {onOpen && !isBusy && <Icon name="chevron-right" size="sm" />}
      </>
    }
  />
);
