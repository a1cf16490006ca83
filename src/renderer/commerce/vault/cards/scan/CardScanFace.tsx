import type { CardPhoto } from '../../../../../contracts/host/cardPhotos.ts';
import type { MessageId } from '../../../../../foundation/messages/defineMessages.ts';
import { useAction } from '../../../../client/actions/useAction.ts';
import { useClient } from '../../../../client/useClient.tsx';
import { KitDialogAction, KitDialogActionsSpacer } from '../../../../platform/app-kit/dialog/actions.tsx';
import { KitSelect } from '../../../../platform/app-kit/fields/KitSelect.tsx';
import { KitTile } from '../../../../platform/app-kit/rows/KitTile.tsx';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import type { DeviceProblem } from '../../../../platform/audio/deviceProblem.ts';
import { useTranslate } from '../../../../platform/messages/useTranslate.ts';
import { Button } from '../../../../platform/ui-kit/buttons/Button.tsx';
import type { CardFields } from '../../../forms/card-photos/cardPhotoFields.ts';
import { VaultDialogFace } from '../../parts/VaultDialog.tsx';
import { CardReadSummary, ReadSide } from '../CardReadSummary.tsx';
import './cardScan.css';
import { text } from './messages.ts';
import type { ScanFailure, ScanPhase } from './scanCard.ts';
import { type ScanView, useCardScan } from './useCardScan.ts';

interface CardScanFaceProps {
  /** Photos of the side that was read before; none for the first. */
  earlierPhotos: readonly CardPhoto[];
  /** What was read from these photos. */
  lastRead: CardFields | undefined;
  /** What the form still lacks. */
  wants: { code: boolean; name: boolean };
  onRead(values: CardFields, photos: CardPhoto[]): void;
  onTypeIn(): void;
}

const FAILURES: Record<ScanFailure, MessageId> = {
  dark: text.failedDark,
  failed: text.failedCall,
  unreadable: text.failedUnreadable,
  refused: text.failedRefused,
};
const PROBLEMS: Record<DeviceProblem, MessageId> = {
  refused: text.cameraOff,
  missing: text.noCamera,
  busy: text.cameraBusy,
  failed: text.cameraFailed,
};

function aimTextOf({ earlierPhotos, wants }: Pick<CardScanFaceProps, 'earlierPhotos' | 'wants'>): MessageId {
  if (earlierPhotos.length === 0) return text.aimFront;
  if (!wants.code) return text.aimBack;
  return wants.name ? text.aimOtherForBoth : text.aimOtherForCode;
}

/** The card dialog while it uses the camera. */
export function CardScanFace({ earlierPhotos, lastRead, wants, onRead, onTypeIn }: CardScanFaceProps) {
  const say = useTranslate();
  const { attach, view, camera, chooseCamera, scanAgain } = useCardScan({ earlierPhotos, onRead });
  const phases: Record<ScanPhase, MessageId> = {
    aim: aimTextOf({ earlierPhotos, wants }),
    flip: text.flip,
    dark: text.dark,
    reading: text.reading,
  };
  const devices = camera?.devices ?? [];
  return (
    <VaultDialogFace
      actions={
        <>
          {devices.length > 1 && (
            <KitSelect
              ariaLabel={say(text.camera)}
              options={devices.map(({ id, label }) => ({ value: id, label }))}
              value={camera?.deviceId}
              onValueChange={(id) => chooseCamera(id ?? undefined)}
            />
          )}
          <KitDialogActionsSpacer />
          {view.kind === 'failed' && view.reason !== 'refused' && (
            <KitDialogAction onClick={scanAgain}>{say(text.again)}</KitDialogAction>
          )}
          <KitDialogAction variant="ghost" autoFocus onClick={onTypeIn}>
            {say(text.typeIn)}
          </KitDialogAction>
        </>
      }
    >
      <div className="tamb-card-camera">
        <video ref={attach} muted playsInline hidden={view.kind === 'no-picture'} />
        {view.kind === 'no-picture' ? (
          <NoPicture problem={view.problem} />
        ) : (
          <>
            <span className="tamb-card-camera__frame" aria-hidden />
            <p role="status">
              {view.kind === 'scanning' && say(phases[view.phase])}
              {view.kind === 'failed' && say(FAILURES[view.reason])}
            </p>
          </>
        )}
      </div>
      {earlierPhotos[0] && lastRead && (
        <div className="tamb-card-known">
          <ReadSide photo={earlierPhotos[0]} />
          <CardReadSummary read={lastRead} />
        </div>
      )}
    </VaultDialogFace>
  );
}

function NoPicture({ problem }: Pick<Extract<ScanView, { kind: 'no-picture' }>, 'problem'>) {
  const say = useTranslate();
  const { desktop } = useClient();
  const settings = useAction(() => desktop.openCameraSettings());
  return (
    <div className="tamb-card-camera__none">
      <KitTile icon="camera" />
      <KitText role="alert">{say(PROBLEMS[problem])}</KitText>
      {problem === 'refused' && desktop.initialEnvironment.platform === 'mac' && (
        <Button disabled={settings.isPending} onClick={() => settings.dispatch()}>
          {say(text.openSettings)}
        </Button>
      )}
    </div>
  );
}
