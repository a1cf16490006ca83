import type { ComponentProps, ReactNode } from 'react';
import { KitSurface, KitSurfaceBody } from '../../platform/app-kit/surface/KitSurface.tsx';
import './request.css';

export interface SourceCardProps extends Pick<ComponentProps<'section'>, 'onClick'> {
  /** Read aloud in place of the whole card. */
  name: string;
  icon: ReactNode;
  /** The app or device. */
  label: string;
  status: string;
  /** The status tells of something that went wrong or was refused. */
  isDanger?: boolean;
  detail?: string;
  children?: ReactNode;
}

/** The compact card of something that happened, or waits, in another app or on another device. */
export const SourceCard = ({
  name,
  icon,
  label,
  status,
  isDanger,
  detail,
  children,
  onClick,
}: SourceCardProps) => (
  <KitSurface
    surface="elevated"
    inset="compact"
    className="tamb-request"
    role="group"
    aria-label={name}
    onClick={onClick}
    titlebar={
      <p className="tamb-settled">
        {icon}
        <b className="tamb-settled__label">{label}</b>{' '}
        <span className="tamb-settled__label" data-danger={isDanger || undefined}>
          {status}
        </span>{' '}
        {detail && <bdi className="tamb-settled__detail">{detail}</bdi>}
      </p>
    }
  >
    {children && <KitSurfaceBody>{children}</KitSurfaceBody>}
  </KitSurface>
);
