import { useEffect, useMemo, useState } from 'react';
import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';
import type { MentionHandles } from '../../client/rich-text/mentionRuns.ts';
import { MentionMatcherContext, StableRenderContext } from './markdownContext.tsx';
import { WEIGHT_PER_TASK } from './pieces/pieceLimits.ts';
import { createRenderCache } from './renderCache.ts';
import { elementsWithin, type PiecedText, piecedTextOf } from './piecedText.tsx';

const nextTask = createTaskBoundaryPolicy({ name: 'long-markdown' });

export interface TranscriptMarkdownProps {
  content: string;
  matcher?: MentionHandles | null;
  /** Draws a paragraph that is one link as a card. */
  promoteStandaloneLinks?: boolean;
  isStreaming?: boolean;
}

const transcriptRenderCache = createRenderCache<PiecedText>();

/** The blocks of a markdown text. */
export function TranscriptMarkdown({
  content,
  matcher = null,
  promoteStandaloneLinks = true,
  isStreaming = false,
}: TranscriptMarkdownProps) {
  const [read] = useState(createTextReader);
  const text = useMemo(
    () => read(content, promoteStandaloneLinks, isStreaming),
    [read, content, promoteStandaloneLinks, isStreaming],
  );
  const [allowance, setAllowance] = useState(WEIGHT_PER_TASK);
  const { elements, weight } = useMemo(() => elementsWithin(text, allowance), [text, allowance]);

  // A very long text is drawn over several tasks. One that streams gets more room before it needs it.
  const needsMore = weight + WEIGHT_PER_TASK / 4 > allowance;
  useEffect(() => {
    if (!needsMore) return;
    const task = nextTask.arm(() => setAllowance(weight + WEIGHT_PER_TASK / 2));
    return task.dispose;
  }, [needsMore, weight]);

  return (
    <StableRenderContext value={!isStreaming}>
      <MentionMatcherContext value={matcher}>{elements}</MentionMatcherContext>
    </StableRenderContext>
  );
}

/** Remembers the last streamed text of one message, whose finished pieces the next takes over. */
function createTextReader() {
  let streamed: PiecedText | undefined;
  return (content: string, promotesLinks: boolean, isStreaming: boolean): PiecedText => {
    const cut = () => piecedTextOf(content, promotesLinks ? 'cards' : 'prose', isStreaming, streamed);
    // Streamed prefixes would evict the finished messages.
    const text = isStreaming ? cut() : transcriptRenderCache.through(content, promotesLinks, cut);
    streamed = isStreaming ? text : undefined;
    return text;
  };
}
