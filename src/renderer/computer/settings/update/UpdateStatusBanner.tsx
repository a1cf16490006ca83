import type { ReactNode } from 'react';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';

const ICONS = {
  current: 'check-circle',
  available: 'arrow-bracket-to-down',
  working: 'sync',
  failed: 'exclamation-triangle',
} as const;

export interface UpdateStatusBannerProps {
  status: keyof typeof ICONS;
  message: string;
  action?: ReactNode;
}

export const UpdateStatusBanner = ({ status, message, action }: UpdateStatusBannerProps) => (
  <div className="tamb-update-status" role="status" data-tamb-update-status={status}>
    <Icon name={ICONS[status]} size="sm" aria-hidden />
    <p>{message}</p>
    {action && <div>{action}</div>}
  </div>
);
