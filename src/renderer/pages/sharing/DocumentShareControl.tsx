import { type ComponentProps, useEffect, useEffectEvent, useState } from 'react';
import type { DocumentShare } from '../../../contracts/host/library.ts';
import type { DocumentLocator } from '../../../contracts/host/pages.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { withLostWriteCheck } from '../../client/reads/withLostWriteCheck.ts';
import { useClient } from '../../client/useClient.tsx';
import type { Audience, ChangeOutcome } from './applyPeopleChange.ts';
import { AudienceMenu } from './AudienceMenu.tsx';
import { text } from './messages.ts';
import { showNewDocumentShare } from './showNewShare.ts';
import { type ShareAnchor, SharePopover } from './SharePopover.tsx';
import { useShareChange } from './useShareChange.ts';

const audiences = { private: 'listed', team: 'team', public: 'public' } as const;
const visibilities = { listed: 'private', team: 'team', public: 'public' } as const satisfies Record<
  Audience,
  unknown
>;

export interface DocumentShareControlProps {
  locator: DocumentLocator;
  title: string;
  /** As it was last read. */
  share: DocumentShare;
  /** Also called when the share turns out to have been changed elsewhere. */
  onChanged?(share: DocumentShare): void;
  anchor?: ShareAnchor | undefined;
}

/** Who may see a document: nobody else, the team, or anyone. It has no list of people. */
export function DocumentShareControl(props: DocumentShareControlProps) {
  const { locator, title, share: read, onChanged, anchor } = props;
  const client = useClient();
  const { desktop } = client;
  const change = useShareChange();
  const [reads] = useState(createStaleGuard);
  const [known, setKnown] = useState({ read, share: read });
  if (known.read !== read) setKnown({ read, share: read });
  const { share } = known;

  const take = (next: DocumentShare) => {
    reads.invalidate();
    onChanged?.(next);
    setKnown({ read, share: next });
    showNewDocumentShare(client, locator, next);
  };
  const readNewest = async () => {
    const isStale = reads.watch();
    const { share: newest } = await desktop.getDocument({ locator });
    if (!newest) throw new Error('The document isn’t the user’s to share any more.');
    if (!isStale() && newest.visibility !== share.visibility) take(newest);
    return newest;
  };
  const apply = async (audience: Audience): Promise<ChangeOutcome> => {
    // The call can't name the state that it was planned on, so the share is read first: nobody's change is overruled
    // unseen.
    const account = client.accountScope();
    const wanted = visibilities[audience];
    const { visibility } = await readNewest();
    if (visibility !== share.visibility) return visibility === wanted ? 'done' : 'changed';
    const changed = await withLostWriteCheck(
      desktop.setDocumentVisibility({ locator, visibility: wanted }),
      async () => (await desktop.getDocument({ locator })).share,
      (now) => now?.visibility === wanted,
      account,
    );
    if (changed) take(changed);
    return 'done';
  };
  return (
    <SharePopover
      {...{ title, anchor, change }}
      page={{
        ref: { artifactType: 'document', storeId: locator.storeId, documentId: locator.documentId },
        visibility: share.visibility,
      }}
      pageUrl={share.pageUrl}
    >
      <DocumentAudience
        // If this read fails, the share is still read before a change.
        onShown={() => void readNewest().catch(() => {})}
        audience={audiences[share.visibility]}
        hasList={false}
        refusals={{
          ...(!share.canShareToTeam && { team: text.noTeam }),
          ...(!share.canSharePublic && { public: text.blockedByAdmin }),
        }}
        isBusy={change.isBusy}
        onPick={(audience) => change.run(() => apply(audience))}
      />
    </SharePopover>
  );
}

/** Mounted whenever the popover opens: another window may have changed the share since it was read. */
function DocumentAudience({ onShown, ...menu }: ComponentProps<typeof AudienceMenu> & { onShown(): void }) {
  const noteShown = useEffectEvent(onShown);
  useEffect(() => noteShown(), []);
  return <AudienceMenu {...menu} />;
}
