import { useRef, useState } from 'react';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { FileInput } from '../../platform/ui-kit/fields/FileInput.tsx';
import { importBanner } from '../../client/skills/importBanner.ts';
import {
  type ImportStatus,
  type ImportTarget,
  importSkillFiles,
} from '../../client/skills/importSkillFiles.ts';
import { text } from './messages.ts';
import './setupSection.css';

/** Puts files, or all files of a folder, on a Bot, and says below what came of it. */
export function UploadControl({ target, disabled }: { target: ImportTarget; disabled: boolean }) {
  const texts = useTexts();
  const { say } = texts;
  const input = useRef<HTMLInputElement>(null);
  const [status, setStatus] = useState<ImportStatus>({ kind: 'idle' });
  const banner = importBanner(status, texts);
  const isReading = status.kind === 'reading';

  const pick = (isFolder: boolean) => {
    if (!input.current) return;
    input.current.webkitdirectory = isFolder;
    input.current.click();
  };
  async function add(files: File[]) {
    setStatus({ kind: 'reading' });
    const { status: ended = { kind: 'idle' } } = await importSkillFiles(files, target);
    setStatus(ended);
  }
  return (
    <>
      <div className="tamb-setup-upload">
        <Button
          leadingIcon="arrow-bracket-from-up"
          isPending={isReading}
          pendingLabel={say(text.uploading)}
          disabled={disabled}
          onClick={() => pick(false)}
        >
          {say(text.upload)}
        </Button>
        <Button
          variant="ghost"
          leadingIcon="folder"
          disabled={disabled || isReading}
          onClick={() => pick(true)}
        >
          {say(text.uploadFolder)}
        </Button>
        <FileInput ref={input} multiple onPick={(files) => void add(files)} />
      </div>
      {banner && (
        <KitNotice
          role={banner.kind === 'error' ? 'alert' : 'status'}
          sentiment={banner.kind === 'error' ? 'danger' : 'success'}
          title={banner.text}
        />
      )}
    </>
  );
}
