import { useEffect } from 'react';
import type { MarkPlace } from '../../client/account/first-run/firstRunModule.ts';
import { ONBOARDING_BOT } from '../../client/account/first-run/onboardingBot.ts';
import { useClient } from '../../client/useClient.tsx';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { themeInk } from '../../platform/mascot/design/colors.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import './handOffFlight.css';

const LANDING = '[data-landing] > :first-child';

function placeOfLanding(): MarkPlace | null {
  const box = document.querySelector(LANDING)?.getBoundingClientRect();
  return box?.width ? { x: box.x, y: box.y, sizePx: box.width } : null;
}

/** Takes the first Bot from where it was made to its row, or to the chat's header if there is no sidebar. */
export function BotHandOffFlight() {
  const { botHandOff } = useClient();
  const flight = useStore(botHandOff.snapshots);
  const agentId = flight?.agentId;
  const isWaiting = flight !== null && !flight.isReleased;
  useEffect(() => {
    if (!isWaiting || agentId === undefined) return;
    let frame = 0;
    const look = () => {
      const target = placeOfLanding();
      if (target) botHandOff.noteTarget(agentId, target);
      frame = requestAnimationFrame(look);
    };
    look();
    return () => cancelAnimationFrame(frame);
  }, [isWaiting, agentId, botHandOff]);

  if (!flight) return null;
  const { from, target, isReleased } = flight;
  const place = isReleased && target ? target : from;
  return (
    <div className="tamb-hand-off" data-released={isReleased || undefined} aria-hidden>
      <div
        className="tamb-hand-off__mark"
        style={{ translate: `${place.x}px ${place.y}px`, scale: place.sizePx / from.sizePx }}
        onTransitionEnd={({ propertyName }) => {
          if (propertyName === 'translate') botHandOff.land(flight.agentId);
        }}
      >
        <BotMascot
          body={ONBOARDING_BOT.avatarShape}
          appearance={{ ink: themeInk(ONBOARDING_BOT.avatarColor), cutout: false }}
          size={from.sizePx}
          state="happy"
        />
      </div>
    </div>
  );
}
