import { type ComponentProps, type MouseEvent, useContext } from 'react';
import { parseDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { useCloudAgentName } from '../../client/cloud-agents/useCloudAgentInfo.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useSkillName } from '../../client/skills/useSkillName.ts';
import { ReferencePill } from '../../platform/app-kit/chips/pills.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { LinkAnchor } from '../links/LinkAnchor.tsx';
import { useShownTranscript } from '../references/shownTranscript.ts';
import './inlineChips.css';
import { text } from './messages.ts';
import { ReferenceHostContext, type ReferencePillRequest } from './referenceHost.ts';

interface OpeningPillProps
  extends Pick<ReferencePillRequest, 'iconName' | 'label' | 'title' | 'variantClassName'> {
  /** Absent when this window can't open the reference. */
  open: ((invoker: HTMLElement) => void) | undefined;
}

/** A pill that can't open anything is plain text. */
export function OpeningPill({ open, ...pill }: OpeningPillProps) {
  const host = useContext(ReferenceHostContext);
  if (!open) return pill.label;
  const onClick = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault();
    open(event.currentTarget);
  };
  return (
    host?.renderReferencePill?.({ ...pill, iconSize: 'prose', onClick }) ?? (
      <ReferencePill {...pill} onClick={onClick} />
    )
  );
}

export interface SkillPillProps {
  workflowId: string;
  label: string;
  agentId?: string | undefined;
}

/** The skill's current name takes precedence over the written label. */
export const SkillPill = ({ agentId, ...pill }: SkillPillProps) =>
  agentId ? <NamedSkillPill agentId={agentId} {...pill} /> : <LabelledSkillPill {...pill} />;

function NamedSkillPill({ agentId, workflowId, label }: SkillPillProps & { agentId: string }) {
  const title = skillTitleOf(useSkillName(agentId, workflowId), useTexts().locale);
  return <LabelledSkillPill workflowId={workflowId} label={title || label} />;
}

function LabelledSkillPill({ workflowId, label: writtenLabel }: SkillPillProps) {
  const say = useTranslate();
  const shell = useContext(ShellActionsContext);
  const openReference = useContext(ReferenceHostContext)?.openReference ?? shell?.openReference;
  const label = writtenLabel.trim() || say(text.skill);
  return (
    <OpeningPill
      iconName="cube"
      label={label}
      title={say(text.openSkill)}
      variantClassName="tamb-pill--skill"
      open={openReference && (() => openReference({ kind: 'skill', id: workflowId }, label))}
    />
  );
}

export function CloudAgentPill({ bcId, writtenLabel }: { bcId: string; writtenLabel?: string | undefined }) {
  const say = useTranslate();
  const openCloudAgent = useContext(ShellActionsContext)?.openCloudAgent;
  const name = useCloudAgentName(bcId);
  return (
    <OpeningPill
      iconName="agent"
      label={name || writtenLabel?.trim() || say(text.cloudAgent)}
      title={say(text.openCloudAgent)}
      variantClassName="tamb-pill--mivren-agent"
      open={openCloudAgent && (() => openCloudAgent(bcId))}
    />
  );
}

const DestinationLinkChip = lazyModule(() => import('../links/app-links/DestinationLinkChip.tsx')).component(
  (module) => module.DestinationLinkChip,
  ({ botLabel }) => botLabel,
);

export function DeepLinkPill({ href, label }: { href: string; label: string }) {
  const result = parseDeepLinkUrl(href);
  return result.ok ? <DestinationLinkChip link={result.parsed.link} botLabel={label} /> : label;
}

/** The link by which others get a Bot. In that Bot's own conversation it is there to be passed on, so it shows whole. */
export function ShareLink({
  agentId,
  children,
  ...anchor
}: ComponentProps<typeof LinkAnchor> & { agentId: string }) {
  const say = useTranslate();
  const isCurrentBot = useShownTranscript()?.agentId === agentId;
  if (!isCurrentBot) return <LinkAnchor {...anchor}>{children}</LinkAnchor>;
  return (
    <LinkAnchor href={anchor.href} anchorStyle="entity">
      {say(text.thisBot)} <small>{anchor.href}</small>
    </LinkAnchor>
  );
}
