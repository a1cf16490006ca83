import type { Root } from 'hast';
import { type CSSProperties, type ReactNode, useEffect, useMemo, useState } from 'react';
import { createFramePolicy } from '../../../foundation/page/frame.ts';
import { TRANSCRIPT_MARKDOWN_COMPONENTS } from '../../chat/markdown/components.tsx';
import { elementOfTree } from '../../chat/markdown/elementOfTree.ts';
import { RichTextTrustScope } from '../../chat/markdown/markdownContext.tsx';
import { MarkdownProseView } from '../../chat/markdown/MarkdownProseView.tsx';
import { proseVariables } from '../../chat/markdown/proseMeasures.ts';
import '../../chat/markdown/prose.css';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import './markdownFile.css';
import { createMarkdownParseCache } from './parseCache.ts';

/** Texts of this length and more are parsed in a worker. */
const WORKER_CHARACTERS = 50_000;

const parses = createMarkdownParseCache(
  () => new Worker(new URL('./parseWorker.ts', import.meta.url), { type: 'module' }),
);

const revealing = createFramePolicy({ name: 'file-markdown-reveal', park: 'hidden' });

interface RootLook {
  /** `even`: all headings are as large as the text, for places with little room. */
  headings?: 'document' | 'even';
  rootStyle?: CSSProperties;
}

export interface MarkdownFileViewProps extends RootLook {
  text: string;
  /** Stands in for a long text until its first part has been parsed. */
  pending?: ReactNode;
  /** Only for a long text: whether more of it is still to be parsed or shown. */
  onReveal?(isUnderWay: boolean): void;
}

const CLASS = 'tamb-file-markdown tamb-file-markdown--document';

/** A markdown file as a document. It isn't trusted: it shows no images, and its links can't lead into the app. */
export const MarkdownFileView = (props: MarkdownFileViewProps) => (
  <RichTextTrustScope isTrusted={false}>
    {props.text.length < WORKER_CHARACTERS ? <WholeText {...props} /> : <LongText {...props} />}
  </RichTextTrustScope>
);

const WholeText = ({ text, headings, rootStyle }: MarkdownFileViewProps) => (
  <div className={CLASS} data-headings={headings} style={rootStyle}>
    <MarkdownProseView content={text} promoteStandaloneLinks={false} />
  </div>
);

function LongText(props: MarkdownFileViewProps) {
  const { text, pending } = props;
  const entry = useMemo(() => parses.parse(text), [text]);
  useEffect(() => entry.retain(), [entry]);
  const parse = useStore(entry.parse);
  if (parse.kind === 'failed') return <WholeText {...props} />;
  if (parse.kind === 'parsing' && parse.chunks.length === 0) return pending;
  return (
    <RevealedChunks key={entry.id} {...props} chunks={parse.chunks} isParsing={parse.kind === 'parsing'} />
  );
}

/** Draws one more chunk in each frame, so that none takes long. */
function RevealedChunks({
  chunks,
  isParsing,
  headings,
  rootStyle,
  onReveal,
}: MarkdownFileViewProps & { chunks: readonly Root[]; isParsing: boolean }) {
  const [shownCount, setShownCount] = useState(1);
  const isBehind = shownCount < chunks.length;
  const isUnderWay = isParsing || isBehind;
  useEffect(() => {
    onReveal?.(isUnderWay);
  }, [isUnderWay, onReveal]);
  useEffect(() => () => onReveal?.(false), [onReveal]);
  useEffect(() => {
    if (!isBehind) return undefined;
    const run = revealing.arm(() => {
      setShownCount((count) => count + 1);
      return 'done';
    });
    return () => run.dispose();
  }, [isBehind, shownCount]);
  return (
    <div
      className={`${CLASS} tamb-markdown`}
      data-headings={headings}
      style={{ ...proseVariables, ...rootStyle }}
      aria-busy={isUnderWay}
    >
      {chunks.slice(0, shownCount).map((chunk, index) => (
        <Chunk key={index} chunk={chunk} />
      ))}
    </div>
  );
}

const Chunk = ({ chunk }: { chunk: Root }) =>
  useMemo(() => elementOfTree(chunk, TRANSCRIPT_MARKDOWN_COMPONENTS), [chunk]);
