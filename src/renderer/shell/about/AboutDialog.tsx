import { useClient } from '../../client/useClient.tsx';
import {
  KitDialog,
  KitDialogClose,
  KitDialogDescription,
  KitDialogTitle,
} from '../../platform/app-kit/dialog/KitDialog.tsx';
import { AppIcon } from '../../platform/app-kit/icons/AppIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { UpdateLine } from '../../updates/UpdateLine.tsx';
import { useUpdateStatus } from '../../updates/useUpdateStatus.ts';
import './aboutDialog.css';
import { text } from './messages.ts';

const systemNames = { linux: 'Linux', mac: 'macOS', windows: 'Windows' };

export function AboutDialog({ onClose }: { onClose(): void }) {
  const say = useTranslate();
  const hasStores = useClient().updates.useModule() !== null;
  return (
    <KitDialog open size="sm" className="tamb-about-dialog" onClose={onClose}>
      <KitDialogClose />
      <AppIcon sizePx={64} />
      <KitDialogTitle>{say(text.appName)}</KitDialogTitle>
      {hasStores ? <VersionLines /> : <KitDialogDescription size="md">{null}</KitDialogDescription>}
    </KitDialog>
  );
}

function VersionLines() {
  const say = useTranslate();
  const { platform } = useClient().desktop.initialEnvironment;
  const version = useUpdateStatus()?.currentVersion;
  return (
    <>
      <KitDialogDescription size="md">
        {version !== undefined && say(text.version, { version, system: systemNames[platform] })}
      </KitDialogDescription>
      <p className="tamb-about-dialog__update" role="status">
        <UpdateLine />
      </p>
    </>
  );
}
