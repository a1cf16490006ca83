import { useState } from 'react';
import { useNotificationsEnableCardHold } from '../../../../client/preferences/useNotificationsEnableCardHold.ts';
import type { KitBannerModel } from '../../../../platform/app-kit/banner/bannerModel.ts';
import { KitBanner } from '../../../../platform/app-kit/banner/KitBanner.tsx';
import { useTranslate } from '../../../../platform/messages/useTranslate.ts';
import { keepFocusInRow } from '../../../answers/RequestCard.tsx';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';
import { text } from './messages.ts';
import { useNotificationsSwitch } from './useNotificationsSwitch.ts';

type Intent = 'turn-on' | 'put-away';

export default function NotificationsEnableCard({ entry, agentId }: CardViewProps) {
  const say = useTranslate();
  const { isOn, isDenied, isBusy, hasFailed, turnOn } = useNotificationsSwitch();
  const { isHeld, hold } = useNotificationsEnableCardHold({ agentId, entryId: entry.id });
  // Kept here too, since the latch behind `isHeld` remembers only one card.
  const [isPutAway, setPutAway] = useState(false);

  const bell = {
    tone: 'neutral',
    icon: { kind: 'glyph', name: 'bell' },
    announce: 'none',
    dismiss: { kind: 'none' },
  } as const;
  if (isOn) return <KitBanner banner={{ ...bell, title: say(text.areOn) }} />;
  if (isHeld || isPutAway) return <KitBanner banner={{ ...bell, title: say(text.putAway) }} />;

  const offer: KitBannerModel<Intent> = {
    ...bell,
    title: say(text.title),
    body: say(hasFailed ? text.failed : isDenied ? text.denied : text.why),
    actions: [
      {
        kind: 'button',
        emphasis: 'primary',
        label: say(isDenied ? text.openSettings : text.turnOn),
        intent: 'turn-on',
        availability: isBusy ? 'busy' : 'ready',
      },
      {
        kind: 'button',
        emphasis: 'secondary',
        label: say(text.notNow),
        intent: 'put-away',
        availability: 'ready',
      },
    ],
  };
  const act = (intent: Intent) => {
    keepFocusInRow(document.activeElement);
    if (intent === 'turn-on') return turnOn();
    hold();
    setPutAway(true);
  };
  return <KitBanner banner={offer} onIntent={act} />;
}
