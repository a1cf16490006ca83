import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { isMultiplayerBot } from '../../client/team/teamBotTests.ts';
import { MULTIPLAYER_GATE } from '../../client/transcript/viewedSession.ts';
import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { BotMultiplayerContext } from './multiplayerContext.ts';

// LATER(team-bot-pages): a Bot that has the configure dialog opens that instead, at the pane that was asked for.
const SharedBotDialog = lazyModule(() => import('./SharedBotDialog.tsx')).component(
  (module) => module.SharedBotDialog,
);

export function BotMultiplayerProvider({ botId, children }: { botId: string | null; children: ReactNode }) {
  const isGateOn = useFeatureGate(MULTIPLAYER_GATE);
  const logExposure = useLogGateExposure();
  const qualifies = useStoreSelector(useClient().roster.snapshots, ({ agentsById }) =>
    isMultiplayerBot(botId === null ? undefined : agentsById.get(botId), true),
  );
  useEffect(() => {
    if (qualifies) logExposure(MULTIPLAYER_GATE);
  }, [qualifies, logExposure]);

  const isMultiplayer = qualifies && isGateOn;
  const [openBotId, setOpenBotId] = useState<string | null>(null);
  if (openBotId !== null && (openBotId !== botId || !isMultiplayer)) setOpenBotId(null);
  const open = useCallback(() => setOpenBotId(botId), [botId]);
  return (
    <BotMultiplayerContext value={isMultiplayer ? open : null}>
      {children}
      {openBotId !== null && (
        <SharedBotDialog key={openBotId} botId={openBotId} onClose={() => setOpenBotId(null)} />
      )}
    </BotMultiplayerContext>
  );
}
