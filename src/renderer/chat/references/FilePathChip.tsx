import { type MouseEvent, useContext } from 'react';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { resolveFileIcon } from '../../platform/file-icons/resolveFileIcon.ts';
import { activatedBy } from '../chips/InlineChip.tsx';
import { OpeningPill } from '../chips/referencePills.tsx';
import { recognizeLocalFilePath, splitPathRuns } from './filePaths.ts';
import { text } from './messages.ts';
import './references.css';
import { useShownTranscript } from './shownTranscript.ts';

/** Null where this window shows no files. */
function useFileOpener(): ((path: string) => void) | null {
  const openFile = useContext(ShellActionsContext)?.openFile;
  const agentId = useShownTranscript()?.agentId;
  if (!openFile || agentId === undefined) return null;
  return (path) => openFile({ agentId, path, name: path.slice(path.lastIndexOf('/') + 1) });
}

/** The text of inline code, with the paths in it as chips. */
export function PathRuns({ text: code }: { text: string }) {
  if (!useFileOpener()) return code;
  return splitPathRuns(code).map((run, index) =>
    run.kind === 'text' ? run.text : <FilePathChip key={index} path={run.path} text={run.text} />,
  );
}

function endsSelection({ currentTarget }: MouseEvent): boolean {
  const selection = currentTarget.ownerDocument.getSelection();
  return selection?.isCollapsed === false && currentTarget.contains(selection.anchorNode);
}

function FilePathChip({ path, text: displayName }: { path: string; text: string }) {
  const say = useTranslate();
  const openFile = useFileOpener();
  const button = activatedBy(() => openFile?.(path));
  return (
    <span
      {...button}
      className="tamb-file-path"
      dir="ltr"
      aria-label={say(text.openFile, { displayName })}
      onClick={(event) => {
        if (!endsSelection(event)) button.onClick(event);
      }}
    >
      {displayName}
    </span>
  );
}

/** A link to a file. */
export function FileReference({ path: writtenPath, label }: { path: string; label: string }) {
  const openFile = useFileOpener();
  const path = recognizeLocalFilePath(writtenPath);
  const icon = resolveFileIcon(writtenPath, 'mivren');
  return (
    <OpeningPill
      iconName={icon.variant === 'seti' ? 'file' : icon.iconName}
      label={label.trim() || writtenPath}
      title={writtenPath}
      variantClassName="tamb-pill--file"
      open={openFile && path !== null ? () => openFile(path) : undefined}
    />
  );
}
