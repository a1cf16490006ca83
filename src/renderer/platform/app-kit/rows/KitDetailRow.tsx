import type { ReactNode } from 'react';
import type { IconLike } from '../../ui-kit/icon/ControlIcon.tsx';
import './KitDetailRow.css';
import { KitTile } from './KitTile.tsx';
import { OpenArea } from './openArea.tsx';
import { RowFace } from './RowFace.tsx';

export interface KitDetailRowProps {
  /** By which the pane that the row opens is found again. */
  paneKey?: string;
  icon?: IconLike;
  /** A picture in place of the icon. */
  lead?: ReactNode;
  title: ReactNode;
  meta?: ReactNode;
  actions?: ReactNode;
  onOpen?: () => void;
  layout?: 'row' | 'tile';
}

/** One of the things that belong to a Bot, such as a routine or a file. */
export const KitDetailRow = ({
  paneKey,
  icon,
  lead,
  title,
  meta,
  actions,
  onOpen,
  layout = 'row',
}: KitDetailRowProps) => (
  <div className="tamb-kit-detail-row" data-open-area="" data-pane-key={paneKey} data-layout={layout}>
    <RowFace
      leading={lead ?? (icon && <KitTile icon={icon} />)}
      title={<OpenArea onOpen={onOpen}>{title}</OpenArea>}
      detail={meta}
      trailing={actions}
    />
  </div>
);
