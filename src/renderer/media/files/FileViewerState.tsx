import type { ReactNode } from 'react';
import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Icon, type IconProps } from '../../platform/ui-kit/icon/Icon.tsx';
import { useMediaAccess } from '../mediaAccess.ts';
import { text } from './messages.ts';
import './files.css';

export interface FileViewerStateProps {
  icon: IconProps['name'];
  title: string;
  detail?: string;
  action?: ReactNode;
}

/** Stands in the place of a file that can't be shown. */
export const FileViewerState = ({ icon, title, detail, action }: FileViewerStateProps) => (
  <div className="tamb-file-viewer__state" role="status">
    <Icon name={icon} size={32} />
    <p>{title}</p>
    {detail && <small>{detail}</small>}
    {action && <div className="tamb-file-viewer__action">{action}</div>}
  </div>
);

export function FileViewerLoading({ label }: { label: string }) {
  const say = useTranslate();
  const isWaking = useStore(useMediaAccess().boxComingUp);
  return (
    <div className="tamb-file-viewer__state" role="status">
      <KitSpinner size={16} />
      <p>{isWaking ? say(text.waking) : label}</p>
    </div>
  );
}
