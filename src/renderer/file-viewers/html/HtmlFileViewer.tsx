import { useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { createFileFind } from '../find/fileFind.ts';
import { text } from './messages.ts';
import type { ShownFile } from '../shownFile.ts';
import { TextFileBody } from '../text/TextFileViewer.tsx';
import { HtmlPage } from './HtmlPage.tsx';

type View = { kind: 'page' } | { kind: 'source'; isPageLost: boolean };

/** A page, and its source beside it or in its place. */
export function HtmlFileViewer({ file }: { file: ShownFile }) {
  const say = useTranslate();
  const [find] = useState(createFileFind);
  const [view, setView] = useState<View>({ kind: 'page' });
  const isPage = view.kind === 'page';
  const choice = (
    <SegmentedControl
      size="sm"
      aria-label={say(text.htmlView)}
      value={view.kind}
      onValueChange={(kind) => setView(kind === 'page' ? { kind } : { kind, isPageLost: false })}
    >
      <SegmentedControl.Item value="page">{say(text.htmlPreview)}</SegmentedControl.Item>
      <SegmentedControl.Item value="source">{say(text.htmlSource)}</SegmentedControl.Item>
    </SegmentedControl>
  );
  return (
    <FileFrame file={file} find={isPage ? undefined : find} tools={choice}>
      {isPage ? (
        <HtmlPage file={file} onLost={() => setView({ kind: 'source', isPageLost: true })} />
      ) : (
        <TextFileBody file={file} find={find} note={view.isPageLost ? text.pageNotShown : undefined} />
      )}
    </FileFrame>
  );
}
