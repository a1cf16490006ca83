import type { ReactNode } from 'react';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import './grid.css';
import { text } from './messages.ts';

export const PluginAddedChip = ({ children }: { children: ReactNode }) => (
  <span className="tamb-plugins__added">
    <Icon name="check" size={12} />
    {children}
  </span>
);

/** Like a chip, with a dot in place of an icon. */
export const PluginMarkedLabel = ({ label }: { label: string }) => (
  <span className="tamb-plugins-mark">
    <i />
    {label}
  </span>
);

// These two never change, and read out by themselves they would seem to be about the whole marketplace.
export const PluginAdminDisabledChip = () => (
  <span role="status" aria-live="off" className="tamb-plugins__admin-disabled">
    {useTranslate()(text.turnedOffByAdmin)}
  </span>
);

export const PluginAccountUnavailableChip = () => (
  <span role="status" aria-live="off" className="tamb-plugins__account-unavailable">
    {useTranslate()(text.notAvailableYet)}
  </span>
);

export const PluginTeamBadge = ({ title, children }: { title: string; children: ReactNode }) => (
  <span className="tamb-plugins__team-badge" title={title}>
    <Icon name="people" size={12} />
    {children}
  </span>
);

export const PluginTeamLabel = () => (
  <span className="tamb-plugins__team-badge">{useTranslate()(text.team)}</span>
);
