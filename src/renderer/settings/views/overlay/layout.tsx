import type { EntrypointLayoutProps } from '../../../platform/navigation/catalog/entrypoint.ts';
import { panes } from '../../panes.ts';
import { SettingsFrame } from '../../SettingsFrame.tsx';

export default function SettingsLayout({ activeChild, children }: EntrypointLayoutProps) {
  const shown = panes.find(({ entrypoint }) => entrypoint === activeChild) ?? panes[0]!;
  return <SettingsFrame shown={shown}>{children}</SettingsFrame>;
}
