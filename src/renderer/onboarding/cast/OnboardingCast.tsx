import { type CSSProperties, memo, type ReactNode, type Ref } from 'react';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { botInks, themeInk } from '../../platform/mascot/design/colors.ts';
import { type Bob, hero, type JobBot, jobBots, pointerHotspot } from './castTable.ts';
import './cast.css';
import {
  type CastPlacement,
  heroPlacement,
  jobBotPlacement,
  MADE_BOT,
  type OnboardingScene,
} from './placements.ts';

/** The Bots that play along with the steps. */
export const OnboardingCast = memo(function OnboardingCast({
  heroRef,
  onAvatarLanded,
  ...scene
}: OnboardingScene & { heroRef?: Ref<HTMLDivElement>; onAvatarLanded?: () => void }) {
  const isLanding = Boolean(scene.avatarTarget) && !scene.isAvatarLanded;
  return (
    <div
      className="tamb-onboarding__scene tamb-onboarding__cast"
      data-has-screen={scene.step === 'computer-demo' || undefined}
      aria-hidden
    >
      <div className="tamb-onboarding__middle">
        {jobBots.map((bot) => (
          <CastMember
            key={bot.id}
            member={bot}
            placement={jobBotPlacement(bot, scene)}
            onArrived={isLanding && bot.id === MADE_BOT ? onAvatarLanded : undefined}
          />
        ))}
        <CastMember member={hero} placement={heroPlacement(scene)} ref={heroRef}>
          <CastPointer isShown={scene.step === 'computer-demo'} />
        </CastMember>
      </div>
    </div>
  );
});

interface CastMemberProps {
  member: Pick<JobBot, 'body' | 'color' | 'sizePx'>;
  placement: CastPlacement;
  ref?: Ref<HTMLDivElement> | undefined;
  onArrived?: (() => void) | undefined;
  children?: ReactNode;
}

function CastMember({ member, placement, ref, onArrived, children }: CastMemberProps) {
  const { x, y, scale, opacity, state, transition, isInRow, isGazing, bob, surfaceTheme } = placement;
  const { sizePx } = member;
  const { recolor: color = member.color, body = member.body } = placement;
  return (
    <div
      ref={ref}
      className="tamb-onboarding__member"
      data-transition={transition}
      onTransitionEnd={({ target, currentTarget, propertyName }) => {
        if (target === currentTarget && propertyName === 'translate') onArrived?.();
      }}
      style={{
        translate: `calc(${x}px * ${isInRow ? 'var(--row-fit)' : 1} - 50%) calc(${y}px - 50%)`,
        scale,
        opacity,
      }}
    >
      <CastBob bob={bob}>
        <BotMascot
          body={body}
          appearance={{
            ink: surfaceTheme === 'light' ? botInks[color].light : themeInk(color),
            cutout: false,
          }}
          size={sizePx}
          state={state}
          isPlaying={opacity > 0}
          isFollowingPointer={isGazing}
        />
      </CastBob>
      {children}
    </div>
  );
}

const CastBob = ({ bob, children }: { bob: Bob | undefined; children: ReactNode }) => (
  <div
    className="tamb-onboarding__bob"
    data-bobs={bob && ''}
    style={
      bob &&
      ({
        '--cast-bob-amp': `${bob.amplitudePx}px`,
        animationDuration: `${bob.periodMs}ms`,
        animationDelay: `${bob.delayMs}ms`,
      } as CSSProperties)
    }
  >
    {children}
  </div>
);

const CastPointer = ({ isShown }: { isShown: boolean }) => (
  <svg
    className="tamb-onboarding__pointer"
    viewBox="0 0 24 24"
    style={{
      left: `calc(50% + ${pointerHotspot.x}px)`,
      top: `calc(50% + ${pointerHotspot.y}px)`,
      opacity: isShown ? 1 : 0,
    }}
  >
    <path d="M2 2 18 10.5l-7 2-3.4 6.6Z" fill="#111" stroke="#fff" strokeWidth="2.2" strokeLinejoin="round" />
  </svg>
);
