import { useEffect, useState } from 'react';
import type { CardPhoto } from '../../../../contracts/host/cardPhotos.ts';
import type { VaultCredential } from '../../../../contracts/host/vault.ts';
import { ChatDropOverlay } from '../../../chat/composer/intake/ChatDropOverlay.tsx';
import { createFormDraft } from '../../../client/answers/formDraft.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { CardFields as ReadFields } from '../../forms/card-photos/cardPhotoFields.ts';
import { PhotoFillBoundary } from '../../forms/card-photos/PhotoFillBoundary.tsx';
import { usePhotoFill } from '../../forms/card-photos/usePhotoFill.ts';
import { ItemRemoval } from '../parts/ItemRemoval.tsx';
import { useItemSave } from '../parts/useItemSave.ts';
import { ItemForm, VaultDialog } from '../parts/VaultDialog.tsx';
import { BillingFields } from './BillingFields.tsx';
import './cardDialog.css';
import { CardFill } from './CardFill.tsx';
import { CardFields } from './CardForm.tsx';
import { CARD_FIELD_IDS, cardProblemsOf, savedBillingOf, savedCardValuesOf } from './cardForm.ts';
import { cardTitleOf } from './cardTitle.ts';
import { cardWarningOf } from './cardWarning.ts';
import { text } from './messages.ts';
import { createCardSaver } from './saveCard.ts';
import { CardScanFace } from './scan/CardScanFace.tsx';
import { text as scanText } from './scan/messages.ts';

export type VaultCardTarget =
  { kind: 'add'; initialFiles?: readonly File[] } | { kind: 'edit'; credential: VaultCredential };

interface VaultCardDialogProps {
  target: VaultCardTarget;
  isUnasked?: boolean;
  /** Hears of the card before the dialog closes. */
  onSaved?(card: VaultCredential): void;
  onClose(): void;
}

interface CameraRead {
  photos: readonly CardPhoto[];
}

/** Takes a payment card into the vault, or changes one that is there. */
export function VaultCardDialog({ target, isUnasked, onSaved, onClose }: VaultCardDialogProps) {
  const say = useTranslate();
  const { orvoBotVault, clock } = useClient();
  const saved = target.kind === 'edit' ? target.credential : undefined;
  const contacts = useStore(orvoBotVault.savedAddresses);
  const { saving, save } = useItemSave({ onSaved, onClose });
  const [saveCard] = useState(() => createCardSaver(orvoBotVault));
  const [draft] = useState(() => {
    const made = createFormDraft(CARD_FIELD_IDS);
    if (saved) made.store.write(savedCardValuesOf(saved));
    return made;
  });
  const values = useStore(draft.store.values);
  const [chosenBilling, setBilling] = useState<ReturnType<typeof savedBillingOf>>();
  const billing = chosenBilling ?? (saved ? savedBillingOf(saved, contacts) : { kind: 'none' });
  const [triedAtMs, setTriedAtMs] = useState<number>();
  const [isScanning, setScanning] = useState(false);
  const [cameraRead, setCameraRead] = useState<CameraRead>();
  const [lastRead, setLastRead] = useState<ReadFields | null>(null);

  const canAct = !saving.isSaving;
  const fill = usePhotoFill({
    canAct,
    currentValues: draft.store.read,
    onFill(read) {
      setCameraRead(undefined);
      setLastRead(read);
      draft.store.write(read);
    },
  });
  const { add } = fill;
  const [initialFiles] = useState(target.kind === 'add' ? target.initialFiles : undefined);
  useEffect(() => {
    if (initialFiles) add(initialFiles, { replaces: true });
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- they are the first photos, and no later ones
  }, [initialFiles]);

  const isNew = !saved;
  const problemsAt = (nowMs: number) => cardProblemsOf({ values, billing, isNew, nowMs });
  const errors = new Map(
    triedAtMs === undefined ? [] : [...problemsAt(triedAtMs)].map(([id, problem]) => [id, say(problem)]),
  );

  function takeScan(read: ReadFields, photos: CardPhoto[]) {
    const isSecondSide = cameraRead !== undefined;
    const before = draft.store.read();
    // The first side holds what the second one only repeats.
    const added = isSecondSide
      ? Object.fromEntries(Object.entries(read).filter(([id]) => !before[id]))
      : read;
    draft.store.write(added);
    setLastRead({ ...(isSecondSide && lastRead), ...added });
    setCameraRead({ photos });
    setScanning(false);
  }
  function submit() {
    const nowMs = clock.now();
    setTriedAtMs(nowMs);
    if (problemsAt(nowMs).size > 0) return;
    save(() => saveCard({ values, billing, ...(saved && { id: saved.id }) }));
  }

  const name = saved?.card && { cardTitle: cardTitleOf(saved.card, say), last4: saved.card.last4 };
  const title = say(isScanning ? scanText.title : name ? text.editCard : text.newCard, name);
  return (
    <VaultDialog
      title={title}
      isBusy={saving.isSaving}
      holdsInput
      isUnasked={isUnasked}
      initialFocus="first-control"
      onClose={onClose}
    >
      {isScanning ? (
        <CardScanFace
          earlierPhotos={cameraRead?.photos.length === 1 ? cameraRead.photos : []}
          wants={{ code: !values['cc_csc'], name: !values['cc_name'] }}
          onRead={takeScan}
          onTypeIn={() => setScanning(false)}
        />
      ) : (
        <ItemForm
          label={title}
          saving={saving}
          saveLabel={say(text.saveCard)}
          removal={
            saved && (
              <ItemRemoval
                id={saved.id}
                label={say(text.removeCard, name)}
                question={{ title: text.removeTitle, description: text.removeDescription }}
                disabled={!canAct}
                onRemoved={onClose}
              />
            )
          }
          onSubmit={submit}
          onCancel={onClose}
        >
          <MaybeBoundary fill={isNew ? fill : undefined}>
            {isNew && (
              <CardFill
                fill={fill}
                lastRead={lastRead}
                warning={cardWarningOf({ scannedSides: cameraRead?.photos.length ?? 0, fill, values })}
                onScan={() => setScanning(true)}
              />
            )}
            <CardFields
              {...{ values, errors }}
              saved={saved?.card}
              disabled={!canAct}
              onChange={(id, value) => draft.store.write({ [id]: value })}
            />
            <BillingFields
              {...{ draft, values, billing, contacts, canAct, errors }}
              onBillingChange={setBilling}
            />
          </MaybeBoundary>
        </ItemForm>
      )}
    </VaultDialog>
  );
}

function MaybeBoundary({
  fill,
  children,
}: {
  fill: ReturnType<typeof usePhotoFill> | undefined;
  children: React.ReactNode;
}) {
  const fields = <div className="tamb-form-fields">{children}</div>;
  return fill ? (
    <PhotoFillBoundary fill={fill} overlay={<ChatDropOverlay form="vault" />}>
      {fields}
    </PhotoFillBoundary>
  ) : (
    fields
  );
}
