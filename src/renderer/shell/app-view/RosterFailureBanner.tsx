import { useIsRebuildLocked } from '../../client/box/rebuild/useComputerRebuild.ts';
import type { RosterSnapshot } from '../../client/roster/rosterSnapshot.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitBannerButton } from '../../platform/app-kit/banner/BannerFrame.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { boxAccessTexts } from './boxAccessTexts.ts';
import { useRosterFailureBanner } from './rosterFailure.ts';

const factsOf = ({ boxFailure, isShowingRestoredRoster }: RosterSnapshot) => ({
  failure: boxFailure,
  isShowingRestoredRoster,
});

/** Above the stage: why the Bots in the box are missing or refused. */
export function RosterFailureBanner() {
  const say = useTranslate();
  const { accountAccess, roster } = useClient();
  const { access, isShowing } = useRosterFailureBanner({
    ...useStoreSelector(roster.snapshots, factsOf),
    isComputerRebuildLocked: useIsRebuildLocked(),
  });
  if (!isShowing) return null;
  const { icon, title, detail, retryLabel } = boxAccessTexts(access, say);
  const retry = () => {
    roster.retry();
    // The account may have been let in meanwhile.
    if (access.kind === 'denied' || access.kind === 'blocked')
      reportOutcome('account-access', accountAccess.reread());
  };
  return (
    <div className="tamb-shell__banner">
      <KitNotice
        icon={icon}
        sentiment={access.kind === 'asleep' ? 'neutral' : 'warning'}
        title={title}
        body={detail}
        actions={
          <KitBannerButton kind="secondary" onClick={retry}>
            {retryLabel}
          </KitBannerButton>
        }
      />
    </div>
  );
}
