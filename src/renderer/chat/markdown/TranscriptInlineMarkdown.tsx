import type { ComponentProps } from 'react';
import { useMemo } from 'react';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import { LinkAnchor } from '../links/LinkAnchor.tsx';
import { isOutsideLink } from '../links/linkTargets.ts';
import { TRANSCRIPT_MARKDOWN_COMPONENTS } from './components.tsx';
import { elementOfTree } from './elementOfTree.ts';
import { isTooCostlyToParse } from './pieces/pieceLimits.ts';
import { parseMarkdown } from './plugins.ts';

export interface TranscriptInlineMarkdownProps {
  content: string;
  linkTone?: 'accent' | 'muted';
}

const componentsOf = (tone: 'accent' | 'muted') => ({
  ...TRANSCRIPT_MARKDOWN_COMPONENTS,
  a: ({ href, children }: ComponentProps<'a'>) =>
    isOutsideLink(href) ? (
      <LinkAnchor href={href} anchorStyle={tone}>
        {children}
      </LinkAnchor>
    ) : (
      children
    ),
});

const componentsByTone = { accent: componentsOf('accent'), muted: componentsOf('muted') };

/** Emphasis, code and links within a line. Of everything else only the words stay. */
export function TranscriptInlineMarkdown({ content, linkTone = 'accent' }: TranscriptInlineMarkdownProps) {
  return useMemo(() => {
    if (isTooCostlyToParse(content)) return content;
    const parsed = attemptSync(() => parseMarkdown(content, 'inline'));
    return parsed.ok ? elementOfTree(parsed.value, componentsByTone[linkTone]) : content;
  }, [content, linkTone]);
}
