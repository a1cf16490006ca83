import { type ReactNode, useContext } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { TrustedSourceContext } from '../markdown/markdownContext.tsx';
import { PathRuns } from '../references/FilePathChip.tsx';
import './code.css';
import type { CodeFenceReference, FenceInfo } from './codeFence.ts';
import { text } from './messages.ts';

interface CodeFrameProps {
  fence: FenceInfo;
  isGrowing: boolean | undefined;
  /** For a block that names a file. */
  glyph?: ReactNode;
  action?: ReactNode;
  children: ReactNode;
}

function FileLabel({ filePath, clickable, startLine, endLine }: CodeFenceReference) {
  const isTrusted = useContext(TrustedSourceContext);
  return (
    <>
      {clickable && isTrusted ? <PathRuns text={filePath} /> : filePath}
      {startLine !== undefined && (
        <span className="ui-code-block__range">
          {startLine === endLine ? startLine : `${startLine}–${endLine}`}
        </span>
      )}
    </>
  );
}

export function CodeFrame({
  fence: { language, reference },
  isGrowing,
  glyph,
  action,
  children,
}: CodeFrameProps) {
  const say = useTranslate();
  return (
    <div className="ui-code-block" dir="ltr" aria-busy={isGrowing || undefined}>
      <div className="ui-code-block__header" data-copy-skip="" data-find-skip="">
        {glyph ?? <Icon name="file-code" size="xs" />}
        <span className="ui-code-block__label">
          {reference ? <FileLabel {...reference} /> : language || say(text.plainText)}
        </span>
        {action}
      </div>
      {children}
    </div>
  );
}
