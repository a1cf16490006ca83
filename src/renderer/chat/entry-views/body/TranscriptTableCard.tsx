import { type CSSProperties, useMemo } from 'react';
import { RichTextTrustScope } from '../../markdown/markdownContext.tsx';
import { InlineMarkdownView } from '../../markdown/MarkdownProseView.tsx';
import { parseMarkdownTable } from '../../markdown/tables/parseMarkdownTable.ts';
import { SizedTableContext } from '../../markdown/tables/sizedTableContext.ts';
import { MessageProse } from './MessageProse.tsx';
import './tableCard.css';

/** Without the row that is being written, so that the columns are sized once for each row and not for each word. */
function wholeRowsOf(text: string): string {
  const lastBreak = text.lastIndexOf('\n');
  return lastBreak > text.indexOf('\n') ? text.slice(0, lastBreak) : text;
}

/** A table that was lifted out of a Bot's message, with its footnote. */
export function TranscriptTableCard({ text, isStreaming }: { text: string; isStreaming: boolean }) {
  const isGrowing = isStreaming && !/\n[ \t]*\n/.test(text);
  const sizedText = isGrowing ? wholeRowsOf(text) : text;
  const parsed = useMemo(() => parseMarkdownTable(sizedText), [sizedText]);
  const fit = { '--tamb-table-fit': `${parsed.sizing.fitWidthPx}px` } as CSSProperties;
  return (
    <div className="tamb-table-card" style={fit}>
      <SizedTableContext value={parsed}>
        <MessageProse content={isGrowing ? text : parsed.table} isStreaming={isGrowing} isSourceTrusted />
      </SizedTableContext>
      {parsed.footnote !== null && (
        <p className="tamb-table-card__footnote" dir="auto">
          <RichTextTrustScope isTrusted>
            <InlineMarkdownView content={parsed.footnote} linkTone="muted" />
          </RichTextTrustScope>
        </p>
      )}
    </div>
  );
}
