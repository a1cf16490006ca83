import type { ReactNode } from 'react';
import type { MacAppKey } from './macApps.ts';

export interface MacAppRowsProps {
  apps: readonly MacAppKey[];
  /** Stands at the end of a row that needs nothing more. */
  connectedBadge: ReactNode;
  /** The id of the heading above. */
  labelledBy: string;
  onOpenApp(app: MacAppKey): void;
}

export const MacAppRows = ({ apps, labelledBy }: MacAppRowsProps) => (
  <ul aria-labelledby={labelledBy}>
    {apps.map((app) => (
      <li key={app}>{app}</li>
    ))}
  </ul>
);

/** All that are there. */
export const MacAppsList = (props: Omit<MacAppRowsProps, 'apps'>) => <MacAppRows {...props} apps={[]} />;
