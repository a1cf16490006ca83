import { memo } from 'react';
import { copySelectedProse } from '../../copy/copySelection.ts';
import { RichTextTrustScope } from '../../markdown/markdownContext.tsx';
import { MarkdownProseView } from '../../markdown/MarkdownProseView.tsx';
import './messageBody.css';
import { useProseMentionMatcher } from './useProseMentionMatcher.ts';

export interface MessageProseProps {
  id?: string;
  content: string;
  /** More of it is on its way. */
  isStreaming?: boolean;
  isSourceTrusted?: boolean;
}

export const MessageProse = memo(function MessageProse({
  id,
  content,
  isStreaming = false,
  isSourceTrusted = false,
}: MessageProseProps) {
  const matcher = useProseMentionMatcher();
  return (
    <div id={id} className="tamb-message-prose" dir="auto" onCopy={copySelectedProse}>
      <RichTextTrustScope isTrusted={isSourceTrusted}>
        <MarkdownProseView {...{ content, isStreaming, matcher }} promoteStandaloneLinks={false} />
      </RichTextTrustScope>
    </div>
  );
});
