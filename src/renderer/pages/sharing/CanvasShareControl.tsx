import { useCallback, useEffect, useMemo } from 'react';
import type { CanvasLocator, CanvasShare } from '../../../contracts/host/pages.ts';
import { canvasLinkOf } from '../../../foundation/model/links/canvasLinks.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { withLostWriteCheck } from '../../client/reads/withLostWriteCheck.ts';
import { useStoreRead } from '../../client/reads/useStoreRead.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import {
  applyAudience,
  applyPeopleChange,
  type Audience,
  audienceOf,
  type ChangeOutcome,
} from './applyPeopleChange.ts';
import { AudienceMenu } from './AudienceMenu.tsx';
import { canvasShareAccessFor } from './canvasShareAccess.ts';
import { text } from './messages.ts';
import { OpenFullPageButton, ShareTrigger } from './parts.tsx';
import { PeopleFieldPlaceholder, PeopleList } from './PeopleList.tsx';
import { showNewCanvasShare } from './showNewShare.ts';
import { type ShareAnchor, SharePopover } from './SharePopover.tsx';
import { useShareChange } from './useShareChange.ts';

const SHARE = { name: 'canvas-share', copy: text.unavailable };
const ACCESS = { name: 'canvas-share-access', copy: text.listUnread };

export interface CanvasShareControlProps {
  locator: CanvasLocator;
  title: string;
}

/** In the header of an open canvas: who may see it, or the way to its page on the website. */
export function CanvasShareControl({ locator, title }: CanvasShareControlProps) {
  const say = useTranslate();
  const { canvasShare } = useClient();
  const { state, refresh } = useMemo(() => canvasShare.handleFor(locator), [canvasShare, locator]);
  const reread = useCallback(() => void refresh(), [refresh]);
  const read = useStoreRead(SHARE, state, reread, { reread });
  const closed = <ShareTrigger disabled title={say(text.unavailable)} />;
  return read.inline({
    loading: <ShareTrigger isPending disabled />,
    unavailable: closed,
    value({ deleted, share }) {
      if (deleted) return null;
      if (share) return <CanvasSharePopover {...{ locator, title, share }} />;
      // Somebody else's page can only be opened.
      return locator.kind === 'store' ? (
        <OpenFullPageButton href={canvasLinkOf(locator.storeId, locator.canvasId)} />
      ) : (
        closed
      );
    },
  });
}

export interface CanvasSharePopoverProps extends CanvasShareControlProps {
  share: CanvasShare;
  anchor?: ShareAnchor | undefined;
}

export function CanvasSharePopover({ locator, title, share, anchor }: CanvasSharePopoverProps) {
  const change = useShareChange();
  return (
    <SharePopover
      {...{ title, anchor, change }}
      page={{
        ref: { artifactType: 'canvas', canvasId: locator.canvasId },
        visibility: share.visibility === 'team-view' ? 'team' : share.visibility,
      }}
      pageUrl={share.pageUrl}
    >
      <ShareAccessSection {...{ locator, share, change }} />
    </SharePopover>
  );
}

interface ShareAccessSectionProps {
  locator: CanvasLocator;
  share: CanvasShare;
  change: ReturnType<typeof useShareChange>;
}

function refusalsOf(share: CanvasShare): Partial<Record<Audience, MessageId>> {
  return {
    ...(!share.canShareToTeam && {
      team: share.teamShareBlockedByAdmin ? text.blockedByAdmin : text.noTeam,
    }),
    ...(!share.canSharePublic && {
      public: share.publicShareWithheldForEnterprise ? text.notPublic : text.blockedByAdmin,
    }),
  };
}

function ShareAccessSection({ locator, share, change }: ShareAccessSectionProps) {
  const say = useTranslate();
  const client = useClient();
  const { canvasShare, desktop, teamMemberships } = client;
  const entry = canvasShareAccessFor(client, locator);
  const { snapshots } = entry.resource;
  const refreshShare = useCallback(
    () => void canvasShare.handleFor(locator).refresh(),
    [canvasShare, locator],
  );
  useEffect(() => {
    void teamMemberships.load();
    // Another window may have changed the share or the list since.
    refreshShare();
    void entry.refresh();
  }, [refreshShare, entry, teamMemberships]);
  const reread = useCallback(() => void entry.resource.heal(), [entry]);
  const read = useStoreRead(ACCESS, snapshots, () => void entry.refresh(), { reread });
  const { isBusy } = change;
  const locked = !share.canShareToTeam;

  // Somebody else may have changed the share right after.
  const run = (apply: () => Promise<ChangeOutcome>) => change.run(() => apply().finally(refreshShare));
  const readShare = () => desktop.getCanvasShare({ locator });
  const contextOf = (current: Parameters<typeof applyAudience>[0]['current']) => ({
    access: entry,
    current,
    share,
    readShare,
    setVisibility: (to: Parameters<Parameters<typeof applyAudience>[0]['setVisibility']>[0]) =>
      withLostWriteCheck(
        desktop.setCanvasVisibility({ locator, ...to }),
        readShare,
        (now) => now?.visibility === to.visibility,
        client.accountScope(),
      ),
    publish: (changed: CanvasShare) => showNewCanvasShare(client, locator, changed),
  });
  return read.row({
    loading: <PeopleFieldPlaceholder />,
    value: ({ access }) => (
      <>
        <PeopleList
          access={access}
          lockedReason={
            locked ? say(share.teamShareBlockedByAdmin ? text.blockedByAdmin : text.noTeam) : null
          }
          isBusy={isBusy}
          onChange={(wanted) => {
            const context = contextOf(access);
            run(() => applyPeopleChange(context, wanted));
          }}
        />
        <AudienceMenu
          audience={audienceOf(share, access)}
          hasList={access.principals.length > 0 || !locked}
          refusals={refusalsOf(share)}
          isBusy={isBusy}
          teamId={access.owningTeamId}
          hasOrganization={share.visibility === 'team-view' && access.openToOrganization === true}
          onPick={(audience) => {
            const context = contextOf(access);
            run(() => applyAudience(context, audience));
          }}
        />
      </>
    ),
  });
}
