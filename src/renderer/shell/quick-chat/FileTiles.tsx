import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { FileKindIcon } from '../../platform/app-kit/icons/FileKindIcon.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import '../../platform/attachments/fileTiles.css';
import { text } from './messages.ts';
import type { StagedFile } from './useStagedFiles.ts';

export interface FileTilesProps {
  files: readonly StagedFile[];
  onRemove(path: string): void;
}

export function FileTiles({ files, onRemove }: FileTilesProps) {
  const say = useTranslate();
  if (files.length === 0) return null;
  return (
    <ul className="tamb-file-tiles tamb-quick-chat__tiles">
      {files.map(({ path, name, pictureUrl }) => {
        const kind = fileKindOf(name);
        return (
          <li key={path} title={name}>
            {pictureUrl ? (
              <img src={pictureUrl} alt={name} draggable={false} />
            ) : (
              <FileKindIcon kind={kind === 'unknown' ? 'generic' : kind} size={28} />
            )}
            {/* As in the prompt, a user who clears them keeps pressing as the next one comes under the pointer. */}
            <button
              type="button"
              data-step
              aria-label={say(text.removeFile, { name })}
              onClick={() => onRemove(path)}
            >
              <Icon name="x" size="xs" />
            </button>
          </li>
        );
      })}
    </ul>
  );
}
