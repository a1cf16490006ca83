import { createContext, type ReactNode } from 'react';
import type { MentionHandles } from '../../client/rich-text/mentionRuns.ts';

// Drawn trees are shared by content, so all that differs between conversations reaches them through these.

/** False while the message streams. */
export const StableRenderContext = createContext(true);

export const MentionMatcherContext = createContext<MentionHandles | null>(null);

export const TrustedSourceContext = createContext(false);

/** Text that isn't trusted shows no images and leads nowhere in the app: only web, mail and phone links stay. */
export const RichTextTrustScope = ({ isTrusted, children }: { isTrusted: boolean; children: ReactNode }) => (
  <TrustedSourceContext value={isTrusted}>{children}</TrustedSourceContext>
);
