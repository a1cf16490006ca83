import type { ReactNode, Ref } from 'react';
import './rows.css';

export const ROW_ICON_PX = 40;

interface PluginsRowProps {
  ref?: Ref<HTMLLIElement> | undefined;
  icon: ReactNode;
  name: string;
  badge?: ReactNode;
  subtitle?: ReactNode;
  /** Says how it stands, and is part of the button that opens it. */
  status?: ReactNode;
  /** A control of its own. */
  action?: ReactNode;
  /** It can't be used. */
  isOff?: boolean;
  onOpen(): void;
}

/** One item in any list of the marketplace. */
export const PluginsRow = ({
  ref,
  icon,
  name,
  badge,
  subtitle,
  status,
  action,
  isOff,
  onOpen,
}: PluginsRowProps) => (
  <li ref={ref} className="tamb-plugins-row" data-off={isOff || undefined}>
    <button type="button" className="tamb-plugins-row__face" onClick={onOpen}>
      {icon}
      <span>
        <b>
          <bdi>{name}</bdi>
          {badge}
        </b>
        {subtitle && <small dir="auto">{subtitle}</small>}
      </span>
      {status}
    </button>
    {action}
  </li>
);
