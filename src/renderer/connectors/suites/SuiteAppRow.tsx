import type { ReactNode } from 'react';
import type { SuiteApp } from '../../client/notices/alertCards.ts';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import './suites.css';

const ICON_PX = 32;

interface SuiteAppRowProps {
  app: SuiteApp;
  leading?: ReactNode;
  trailing?: ReactNode;
}

/** One app of a maker. */
export const SuiteAppRow = ({ app: { name, description, ...icon }, leading, trailing }: SuiteAppRowProps) => (
  <>
    {leading}
    <ConnectorIcon name={name} iconId={icon.iconId} iconUrl={icon.iconUrl} size={ICON_PX} />
    <span className="tamb-suite-app">
      <b dir="auto">{name}</b>
      {description && <small dir="auto">{description}</small>}
    </span>
    {trailing}
  </>
);
