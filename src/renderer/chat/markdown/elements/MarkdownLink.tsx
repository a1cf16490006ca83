import { type ReactNode, useContext } from 'react';
import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import { looksLikeWebAddress, normalizeWebAddress } from '../../../../foundation/model/links/webAddress.ts';
import { ShellActionsContext } from '../../../client/shellActions.ts';
import { addressLabel } from '../../chips/addressLabel.ts';
import { ChipLink } from '../../chips/ChipLink.tsx';
import { type ChipLinkKind, classifyChipLink } from '../../chips/classifyChipLink.ts';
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

/** A web address that this text may not open in the app, or that this window has no place for, opens outside. */
function useLinkKind(href: string | undefined, label: string, isTrusted: boolean): ChipLinkKind {
  const shell = useContext(ShellActionsContext);
  const link = classifyChipLink(href, label);
  if (link.kind !== 'deepLink' && link.kind !== 'cloudAgent') return link;
  const opensInside = isTrusted && (link.kind === 'deepLink' ? shell?.openDeepLink : shell?.openCloudAgent);
  const webAddress = normalizeWebAddress(href);
  return opensInside || webAddress === null ? link : { kind: 'prose', href: webAddress };
}

/** A link, drawn as what it leads to. */
export function MarkdownLink({
  node,
  href,
  title,
  'data-link-form': writtenForm = 'bare',
  children,
}: MarkdownLinkProps) {
  const isTrusted = useContext(TrustedSourceContext);
  const agentId = useShownTranscript()?.agentId;
  const label = textOf(node);
  const link = useLinkKind(href, label, isTrusted);
  if (href === undefined || (!isTrusted && !isOutsideLink(href))) return children;

  // A label that is an address gives way to the real one, which may be another.
  const form = writtenForm === 'labeled' && looksLikeWebAddress(label) ? 'bare' : writtenForm;
  /** Find in chat counts these words, while a pill goes by the name of what it leads to. */
  const writtenWords = form === 'labeled' ? label : addressLabel(href);
  const named = (pill: ReactNode) => <span data-find-field={writtenWords}>{pill}</span>;
  switch (link.kind) {
    case 'deepLink':
      return named(<DeepLinkPill href={link.href} label={label} />);
    case 'cloudAgent':
      return named(<CloudAgentPill bcId={link.bcId} writtenLabel={form === 'labeled' ? label : undefined} />);
    case 'skill':
      return named(
        <SkillPill workflowId={link.workflowId} label={form === 'labeled' ? label : ''} agentId={agentId} />,
      );
    case 'messageRef':
      return named(<MessageReference address={link.address} label={form === 'labeled' ? label : ''} />);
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
        <FaviconLink href={link.href} linkForm={form} writtenWords={writtenWords} title={title}>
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
