import type { BotFile } from '../../../../contracts/host/botContents.ts';
import { fileKindOf } from '../../../../foundation/model/files/fileKinds.ts';
import { plainFileName } from '../../../../foundation/model/files/plainFileName.ts';
import type { Upload } from '../../../client/directory/uploadQueue.ts';
import { useRowDecision } from '../../../platform/app-kit/buttons/useRowDecision.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { FileKindIcon } from '../../../platform/app-kit/icons/FileKindIcon.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRing } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { fileMetaOf } from './fileMeta.ts';
import { text } from './messages.ts';

const ROW_BUTTON = { variant: 'ghost', rounded: true, size: 'md' } as const;

export function KindIcon({ name }: { name: string }) {
  const kind = fileKindOf(name);
  return <FileKindIcon kind={kind === 'unknown' ? 'generic' : kind} size={20} />;
}

export function FileRow(props: { file: BotFile; canEdit: boolean; disabled: boolean; onRemove(): void }) {
  const { file, canEdit, disabled, onRemove } = props;
  const { say, locale } = useTexts();
  const name = plainFileName(file.name);
  const menu = (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <IconButton
          {...ROW_BUTTON}
          icon="dots-3-horizontal"
          title={say(text.moreActions)}
          aria-label={say(text.moreActionsFor, { name })}
        />
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end" minWidth={160} aria-label={say(text.moreActions)}>
        <KitMenu.Item tone="danger" leading={<Icon name="trash" />} disabled={disabled} onSelect={onRemove}>
          {say(text.remove)}
        </KitMenu.Item>
      </KitMenu.Content>
    </KitMenu.Root>
  );
  return (
    <InfoPaneRow
      lead={<KindIcon name={name} />}
      title={name}
      tooltip={name}
      meta={fileMetaOf(file, locale)}
      trailing={canEdit && menu}
    />
  );
}

export function UploadRow({ upload: { file, fraction, cancel } }: { upload: Upload }) {
  const { say, locale } = useTexts();
  const name = plainFileName(file.name);
  // When an upload has finished, the next row takes its place.
  const cancelling = useRowDecision(name, cancel);
  return (
    <InfoPaneRow
      lead={<KindIcon name={name} />}
      title={name}
      meta={fraction === null ? say(text.waiting) : fraction.toLocaleString(locale, { style: 'percent' })}
      accessory={
        fraction !== null && (
          <ProgressRing value={fraction} size={16} aria-label={say(text.uploadingNamed, { name })} />
        )
      }
      trailing={
        <IconButton {...ROW_BUTTON} {...cancelling} icon="x" aria-label={say(text.cancelNamed, { name })} />
      }
    />
  );
}
