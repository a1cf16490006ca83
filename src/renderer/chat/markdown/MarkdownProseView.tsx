import { useMemo } from 'react';
import { KitErrorBoundary } from '../../platform/app-kit/failure/KitErrorBoundary.tsx';
import './prose.css';
import { proseVariables } from './proseMeasures.ts';
import { markdownRenderer } from './renderers.ts';
import type { TranscriptInlineMarkdownProps } from './TranscriptInlineMarkdown.tsx';
import type { TranscriptMarkdownProps } from './TranscriptMarkdown.tsx';

const MOST_UNPARSED_CHARACTERS = 100_000;

/** The text with its line breaks: until the renderer is there, and should it fail. */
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

const Blocks = markdownRenderer.component<TranscriptMarkdownProps>(
  (module) => module.TranscriptMarkdown,
  UnparsedText,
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
  ({ content }) => content,
);
