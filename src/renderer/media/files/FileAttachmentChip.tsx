import { useState } from 'react';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { byteSizeText } from '../../platform/messages/byteSizeText.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { isOnTheWeb } from '../attachment.ts';
import { attachmentMeasures } from '../attachmentLayout.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import './files.css';
import { NameNumberLabel } from './NameNumberLabel.tsx';
import { useHasViewer, useOpenFile } from './useFileActions.ts';

export interface FileAttachmentChipProps {
  filePath: string;
  name: string;
  byteSize?: number | undefined;
  sameNameNumber?: number | undefined;
}

export function FileAttachmentChip({
  filePath,
  name,
  byteSize,
  sameNameNumber: number,
}: FileAttachmentChipProps) {
  const { say, locale } = useTexts();
  const openFile = useOpenFile();
  const [isBusy, setIsBusy] = useState(false);
  const isLink = isOnTheWeb(filePath);
  const fileKind = fileKindOf(name);
  const opensHere = useHasViewer(name);
  const ending = /\.([a-z\d]{1,8})$/i.exec(name)?.[1]?.toUpperCase();
  const kind = (isLink ? URL.parse(filePath)?.hostname : ending) ?? say(isLink ? text.link : text.file);

  const open = () => {
    if (isBusy) return;
    setIsBusy(true);
    void openFile({ source: filePath, name, byteSize }).finally(() => setIsBusy(false));
  };
  return (
    <button
      type="button"
      className="tamb-file-chip"
      style={{ height: attachmentMeasures.chipPx }}
      title={isLink ? filePath : name}
      aria-busy={isBusy || undefined}
      onClick={open}
    >
      <FileKindIcon kind={fileKind === 'unknown' ? (isLink ? 'link' : 'generic') : fileKind} size={30} />
      <span className="tamb-file-chip__texts">
        <bdi>{number ? <NameNumberLabel name={name} number={number} /> : name}</bdi>
        <small>
          {byteSize === undefined
            ? kind
            : say(text.kindAndSize, { kind, size: byteSizeText(byteSize, locale) })}
        </small>
      </span>
      {isBusy ? (
        <Icon name="spinner" modifier="spin" />
      ) : (
        <Icon
          name={isLink ? 'link-external' : opensHere ? 'arrows-expand-simple' : 'arrow-bracket-to-down'}
          aria-label={say(isLink || opensHere ? sharedText.open : sharedText.download)}
        />
      )}
    </button>
  );
}
