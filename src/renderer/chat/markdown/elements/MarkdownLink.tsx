import { useContext } from 'react';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { ChipLink } from '../../chips/ChipLink.tsx';
import { classifyChipLink } from '../../chips/classifyChipLink.ts';
import { GitHubPrLinkPill, StellunPrLinkPill } from '../../chips/pullRequestChips.tsx';
import { CloudAgentPill, DeepLinkPill, ShareLink, SkillPill } from '../../chips/referencePills.tsx';
import { FaviconLink } from '../../links/FaviconLink.tsx';
import { LinkAnchor } from '../../links/LinkAnchor.tsx';
import { isOutsideLink, type LinkForm } from '../../links/linkTargets.ts';
import { FileReference } from '../../references/FilePathChip.tsx';
import { MessageReference } from '../../references/MessageReference.tsx';
import { useShownTranscript } from '../../references/shownTranscript.ts';
import { StableRenderContext, TrustedSourceContext } from '../markdownContext.tsx';
import { textOf } from '../steps/treeWalk.ts';
import type { NodeProps } from './nodeProps.ts';

export interface MarkdownLinkProps extends NodeProps {
  href?: string | undefined;
  title?: string | undefined;
  'data-link-form'?: LinkForm;
}

/** A link, drawn as what it leads to. */
export function MarkdownLink({
  node,
  href,
  title,
  'data-link-form': form = 'bare',
  children,
}: MarkdownLinkProps) {
  const isTrusted = useContext(TrustedSourceContext);
  const agentId = useShownTranscript()?.agentId;
  if (href === undefined || (!isTrusted && !isOutsideLink(href))) return children;

  const label = textOf(node);
  const link = classifyChipLink(href, label);
  switch (link.kind) {
    case 'deepLink':
      return <DeepLinkPill href={link.href} label={label} />;
    case 'cloudAgent':
      return <CloudAgentPill bcId={link.bcId} writtenLabel={form === 'labeled' ? label : undefined} />;
    case 'skill':
      return (
        <SkillPill workflowId={link.workflowId} label={form === 'labeled' ? label : ''} agentId={agentId} />
      );
    case 'messageRef':
      return <MessageReference address={link.address} label={form === 'labeled' ? label : ''} />;
    case 'fileRef':
      return <FileReference path={link.fileRef} label={label} />;
    case 'pr': {
      const authoredLabel = form === 'labeled' && label.trim() ? { text: label, content: children } : null;
      const pill =
        link.prLink.kind === 'stellun' ? (
          <StellunPrLinkPill
            key={link.prLink.canonicalStellunUrl}
            href={link.href}
            prNumber={link.prLink.prNumber}
            authoredLabel={authoredLabel}
          />
        ) : (
          <GitHubPrLinkPill href={link.href} prNumber={link.prLink.prNumber} authoredLabel={authoredLabel} />
        );
      return form === 'unclosedDestination' ? <OnceStable meanwhile={children}>{pill}</OnceStable> : pill;
    }
    case 'share':
      return (
        <ShareLink href={link.href} agentId={link.agentId} title={title}>
          {children}
        </ShareLink>
      );
    case 'chip':
      return <ChipLink href={link.href} chip={link.chip} title={title} />;
    case 'prose':
      return (
        <FaviconLink href={link.href} linkForm={form} title={title}>
          {children}
        </FaviconLink>
      );
    case 'external':
      return (
        <LinkAnchor href={href} title={title}>
          {children}
        </LinkAnchor>
      );
    default:
      return unreachable(link);
  }
}

/** The number in an unclosed address may still gain digits. */
const OnceStable = ({
  meanwhile,
  children,
}: Pick<NodeProps, 'children'> & { meanwhile: NodeProps['children'] }) =>
  useContext(StableRenderContext) ? children : meanwhile;
