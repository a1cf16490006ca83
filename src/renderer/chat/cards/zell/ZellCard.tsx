import { unreachable } from '../../../../foundation/errors/unreachable.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { ZellDraftCard, ZellResolvedDraft } from './ZellDraft.tsx';
import { ZellPost } from './ZellPost.tsx';
import { ZellProfile, ZellWhoToFollow } from './ZellProfile.tsx';

export default function ZellCard({ card: { zell }, at, mode }: ResultCardProps<'zell'>) {
  switch (zell.view) {
    case 'profile':
      return <ZellProfile user={zell.user} canAsk={mode === 'ask'} />;
    case 'post':
      return <ZellPost post={zell.post} />;
    case 'who_to_follow':
      return <ZellWhoToFollow users={zell.users} canAsk={mode === 'ask'} />;
    case 'draft':
      return zell.state === 'draft' ? (
        <ZellDraftCard draft={zell.draft} {...{ at, mode }} />
      ) : (
        <ZellResolvedDraft view={zell} />
      );
    default:
      return unreachable(zell);
  }
}
