import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { avatarColorOf, avatarShapeOf } from '../../foundation/model/bots/botLooks.ts';
import { avatarPx } from '../platform/app-kit/avatar/sizes.ts';
import { BotMascot } from '../platform/mascot/BotMascot.tsx';
import { themeInk } from '../platform/mascot/design/colors.ts';
import type { MascotEngine } from '../platform/mascot/engine/engine.ts';
import { createMarkStage, type MarkFacts } from '../platform/mascot/markStage.ts';
import { useDozing } from '../platform/mascot/useDozing.ts';
import { useHeldMarkState } from '../platform/mascot/useHeldMarkState.ts';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { liveStateOf } from './agentLiveState.ts';
import { type AvatarAgent, useAvatarClient } from './avatarClient.ts';
import { MarkRegistryContext, markSourceId } from './markRegistry.ts';
import { photoSourceOf } from './photoSource.ts';
import { MarkStageContext } from './useMarkSource.ts';

const hasMark = (agent: AvatarAgent | undefined) => agent && !agent.isGroup && !photoSourceOf(agent);

/** Draws the claimed marks out of sight. The components that claimed them mirror the drawings. */
export function MarkStageProvider({ children }: { children: ReactNode }) {
  const { snapshots } = useAvatarClient('The mark stage').roster;
  const [heldFacts, setHeldFacts] = useState<ReadonlyMap<string, MarkFacts>>(new Map());
  const [heldStates, setHeldStates] = useState<ReadonlyMap<string, string>>(new Map());
  const [emphasizedIds, setEmphasizedIds] = useState<ReadonlySet<string>>(new Set());
  const [claimedIds, setClaimedIds] = useState<ReadonlySet<string>>(new Set());
  const [{ stage, engines, acceptStageableIds }] = useState(() =>
    createMarkStage({
      initialStageableIds: new Set(),
      setHeldFacts,
      setHeldStates,
      setEmphasizedIds,
      setClaimedIds,
    }),
  );

  useEffect(() => {
    const follow = () => {
      const { agentsById } = snapshots.get();
      acceptStageableIds({ has: (id) => Boolean(hasMark(agentsById.get(id))) });
    };
    follow();
    return snapshots.subscribe(follow);
  }, [snapshots, acceptStageableIds]);

  return (
    <MarkStageContext value={stage}>
      <MarkRegistryContext value={stage}>{children}</MarkRegistryContext>
      <div hidden>
        {[...claimedIds].map((id) => (
          <StagedMark
            key={id}
            id={id}
            facts={heldFacts.get(id)}
            heldState={heldStates.get(id)}
            isEmphasized={emphasizedIds.has(id)}
            engines={engines}
          />
        ))}
      </div>
    </MarkStageContext>
  );
}

interface StagedMarkProps {
  id: string;
  facts: MarkFacts | undefined;
  heldState: string | undefined;
  isEmphasized: boolean;
  engines: ReturnType<typeof createMarkStage>['engines'];
}

function StagedMark({ id, facts, heldState, isEmphasized, engines }: StagedMarkProps) {
  const own = useStoreSelector(useAvatarClient('The mark stage').roster.snapshots, ({ agentsById }) => {
    const agent = agentsById.get(id) ?? { id };
    return { shape: avatarShapeOf(agent), color: avatarColorOf(agent), state: liveStateOf(agent) };
  });
  const { markState, shape } = useHeldMarkState({
    markState: heldState ?? own.state,
    shape: facts?.shape ?? own.shape,
  });
  const register = useCallback(
    (engine: MascotEngine) => {
      engines.set(id, engine);
      return () => void engines.delete(id);
    },
    [engines, id],
  );
  return (
    <BotMascot
      ref={register}
      id={markSourceId(id)}
      body={shape}
      appearance={{ ink: facts?.ink ?? themeInk(own.color), cutout: false }}
      size={avatarPx('lg')}
      state={markState}
      maxFrameRate={30}
      isPlaying={!useDozing(markState === 'idle')}
      isEmphasized={isEmphasized}
    />
  );
}
