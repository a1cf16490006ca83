import type { OfferedTeams } from '../../../../contracts/coordinator/skillPublishing.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { translate } from '../../../platform/messages/activeCatalog.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';

interface PublishButtonLabelProps {
  busyLabel: string | null;
  isSyncConfirmed: boolean;
  isPublished: boolean;
}

export function PublishButtonLabel({ busyLabel, isSyncConfirmed, isPublished }: PublishButtonLabelProps) {
  const say = useTranslate();
  if (busyLabel)
    return (
      <>
        <ProgressRingGlyph indeterminate size="xs" />
        {busyLabel}
      </>
    );
  if (isSyncConfirmed)
    return (
      <>
        <Icon name="check" size="xs" aria-hidden />
        {say(text.synced)}
      </>
    );
  return (
    <>
      <Icon name="link" size="xs" aria-hidden />
      {say(isPublished ? text.published : text.publish)}
      <Icon name="chevron-down" size="xs" aria-hidden />
    </>
  );
}

export type PublishTeams =
  { kind: 'ready'; teams: OfferedTeams['teams'] } | { kind: 'unavailable'; reason: string };

/** Where a skill can be published, or why nowhere. */
export async function loadPublishTeams(read: () => Promise<OfferedTeams>): Promise<PublishTeams> {
  try {
    const { teams, unavailableReason, unavailableReasonKind } = await read();
    if (teams.length > 0) return { kind: 'ready', teams };
    const isKnown = unavailableReasonKind === 'team_required' || !unavailableReason;
    return { kind: 'unavailable', reason: isKnown ? translate(text.noTeams) : unavailableReason };
  } catch (error) {
    return { kind: 'unavailable', reason: error instanceof Error ? error.message : String(error) };
  }
}
