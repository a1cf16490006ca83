import type { ReactNode } from 'react';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitStatusDot } from '../../platform/app-kit/status/status.tsx';

export interface WorkspaceAppRowProps {
  icon: ReactNode;
  name: string;
  /** How the app stands, in words. */
  status: string;
  /** Those words are a sentence, which may take several lines. */
  isWrapped?: boolean;
  isBusy?: boolean;
  needsAttention?: boolean;
  isDisabled?: boolean;
  paneKey: string;
  onOpen?: (() => void) | undefined;
}

/** A Bot's app in one workspace service, as a row that leads to its dialog. */
export const WorkspaceAppRow = ({
  icon,
  name,
  status,
  isWrapped = false,
  isBusy = false,
  needsAttention = false,
  isDisabled = false,
  paneKey,
  onOpen,
}: WorkspaceAppRowProps) => (
  <InfoPaneRow
    lead={icon}
    title={name}
    meta={status}
    wrap={isWrapped ? 'meta' : 'none'}
    accessory={
      <>
        {isBusy && <KitSpinner size="sm" />}
        {needsAttention && <KitStatusDot status="needs-attention" />}
      </>
    }
    end={onOpen && !isBusy && !isDisabled ? 'chevron' : 'none'}
    isDisabled={isDisabled}
    paneKey={paneKey}
    {...(onOpen && { onOpen })}
  />
);
