import { useContext, useMemo } from 'react';
import { markdownToPlainText } from '../../../foundation/plain-text/plainText.ts';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import './prose.css';
import { proseVariables } from './proseMeasures.ts';
import { markdownRenderer } from './renderers.ts';
import { SizedTableContext } from './tables/sizedTableContext.ts';
import { UnparsedTable } from './tables/UnparsedTable.tsx';
import type { TranscriptInlineMarkdownProps } from './TranscriptInlineMarkdown.tsx';
import type { TranscriptMarkdownProps } from './TranscriptMarkdown.tsx';

const MOST_UNPARSED_CHARACTERS = 100_000;

const wordsOf = (content: string) => markdownToPlainText(content, MOST_UNPARSED_CHARACTERS, 'as-shown').text;

/** The text as it is written, should the renderer fail. */
function UnparsedText({ content }: { content: string }) {
  const paragraphs = useMemo(
    () =>
      content
        .slice(0, MOST_UNPARSED_CHARACTERS)
        .trim()
        .split(/\n{2,}/, 500),
    [content],
  );
  return paragraphs.map((paragraph, index) => (
    <p key={index} dir="auto">
      {paragraph}
    </p>
  ));
}

/** Shown until the renderer has loaded. Markdown signs are left out: the text would jump when they vanish. */
function PlainText({ content }: { content: string }) {
  const table = useContext(SizedTableContext);
  const words = useMemo(() => (table ? '' : wordsOf(content)), [table, content]);
  return table ? <UnparsedTable {...{ table, wordsOf }} /> : <UnparsedText content={words} />;
}

const Blocks = markdownRenderer.component<TranscriptMarkdownProps>(
  (module) => module.TranscriptMarkdown,
  PlainText,
);

/** The markdown of a message. */
export const MarkdownProseView = (props: TranscriptMarkdownProps) => (
  <div className="tamb-markdown" style={proseVariables}>
    <KitErrorBoundary
      boundary="message"
      fallback={<UnparsedText content={props.content} />}
      resetKey={props.content}
    >
      <Blocks {...props} />
    </KitErrorBoundary>
  </div>
);

/** One line of markdown, such as the footnote of a table. */
export const InlineMarkdownView = markdownRenderer.component<TranscriptInlineMarkdownProps>(
  (module) => module.TranscriptInlineMarkdown,
  ({ content }) => wordsOf(content),
);
