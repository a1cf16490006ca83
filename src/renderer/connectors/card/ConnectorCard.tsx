import { createContext, type ReactNode, use } from 'react';
import { KitCardHeader } from '../../platform/app-kit/rows/KitCardHeader.tsx';
import { KitSurface, KitSurfaceBody, type OpenAction } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './ConnectorCard.css';
import { text } from './messages.ts';

/** Set by a surface that holds several connectors: each is then a row of it, without a surface of its own. */
export const ConnectorRowsContext = createContext(false);

interface InControl {
  /** A control around it names the connector, which must not be read aloud twice. */
  isInControl?: boolean;
}

export const ConnectorCardMedia = ({
  size = 44,
  isInControl = false,
  children,
}: InControl & { size?: number; children: ReactNode }) => (
  <span
    className="tamb-connector-card__media"
    data-size={size === 24 ? 24 : 44}
    aria-hidden={isInControl || undefined}
  >
    {children}
  </span>
);

function ConnectorOfficialBadge({ isInControl = false }: InControl) {
  const label = useTranslate()(text.official);
  return (
    <Tooltip content={label}>
      <Icon
        name="verified"
        variant="filled"
        size="md"
        className="tamb-connector-card__official"
        data-in-control={isInControl || undefined}
        {...(!isInControl && { role: 'img', 'aria-label': label })}
      />
    </Tooltip>
  );
}

export interface ConnectorCardProps {
  media: ReactNode;
  name: string;
  titleId: string;
  provenance?: 'official' | undefined;
  subtitle?: ReactNode;
  isSubtitleDanger?: boolean;
  trailing?: ReactNode;
  open?: OpenAction | undefined;
  isBusy?: boolean;
  children?: ReactNode;
}

/** A connector and its status. It reads no store: the caller says what there is to see and to do. */
export function ConnectorCard({
  media,
  name,
  titleId,
  provenance,
  subtitle,
  isSubtitleDanger = false,
  trailing,
  open,
  isBusy = false,
  children,
}: ConnectorCardProps) {
  const isRow = use(ConnectorRowsContext);
  const region = { 'aria-labelledby': titleId, 'aria-busy': isBusy || undefined };
  const content = (
    <>
      <div className="tamb-connector-card__header">
        <KitCardHeader
          {...{ media, subtitle, isSubtitleDanger, trailing, titleId }}
          title={name}
          badge={provenance === 'official' && <ConnectorOfficialBadge />}
          {...(open && { open: { ...open, isDisabled: isBusy } })}
        />
      </div>
      {children && <KitSurfaceBody>{children}</KitSurfaceBody>}
    </>
  );
  return isRow ? (
    <div className="tamb-connector-card" role="group" {...region}>
      {content}
    </div>
  ) : (
    <KitSurface surface="elevated" className="tamb-connector-card" {...region}>
      {content}
    </KitSurface>
  );
}
