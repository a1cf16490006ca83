import { useClient } from '../../client/useClient.tsx';
import { AlertQuestion } from '../../platform/app-kit/dialog/AlertQuestion.tsx';
import { ConfirmQuestion } from '../../platform/app-kit/dialog/ConfirmQuestion.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const AlertRequestCard = lazyModule(() => import('./AlertRequestCard.tsx')).component(
  (module) => module.AlertRequestCard,
);

/** Draws the alert whose turn it is. */
export function AlertHost() {
  const shown = useStore(useClient().alert.shown);
  if (!shown) return null;
  const { id, request: spec, answer, close } = shown;
  if (spec.kind === 'confirm' && spec.card)
    return <AlertRequestCard key={id} card={spec.card} question={{ id, spec, answer }} onClosed={close} />;
  return spec.kind === 'confirm' ? (
    <ConfirmQuestion key={id} question={{ id, spec, answer }} onClosed={close} />
  ) : (
    <AlertQuestion key={id} question={{ spec, answer: () => answer(true) }} onClosed={close} />
  );
}
