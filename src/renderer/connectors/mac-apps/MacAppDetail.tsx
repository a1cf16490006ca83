import type { MacAppKey } from './macApps.ts';

export const MacAppDetail = ({ app }: { app: MacAppKey }) => <section>{app}</section>;
