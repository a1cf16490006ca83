import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import {
  KitDialog,
  KitDialogClose,
  KitDialogDescription,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { AppIcon } from '../../platform/app-kit/icons/marks.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import './aboutDialog.css';
import { text } from './messages.ts';

const systemNames = { linux: 'Linux', mac: 'macOS', windows: 'Windows' };

export function AboutDialog({ onClose }: { onClose(): void }) {
  const say = useTranslate();
  const { desktop } = useClient();
  // LATER(updates): read the `updateStatus` store, and say whether an update waits.
  const [version, setVersion] = useState<string | null>(null);
  useEffect(
    () =>
      reportOutcome(
        'about',
        desktop.getUpdateStatus().then((status) => setVersion(status.currentVersion)),
      ),
    [desktop],
  );
  const system = systemNames[desktop.initialEnvironment.platform];
  return (
    <KitDialog open size="sm" className="tamb-about-dialog" onClose={onClose}>
      <KitDialogClose />
      <AppIcon sizePx={64} />
      <KitDialogTitle>{say(text.appName)}</KitDialogTitle>
      <KitDialogDescription size="md">
        {version !== null && say(text.version, { version, system })}
      </KitDialogDescription>
    </KitDialog>
  );
}
