import type { FormValues } from '../../../../card-formats/forms/userForm.ts';
import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import type { PhotoFill } from '../../forms/card-photos/usePhotoFill.ts';
import { text } from './messages.ts';

export interface CardWarning {
  message: MessageId;
  action: MessageId;
  mode: 'scan-back' | 'replace' | 'add';
}

interface CardRead {
  /** How many sides the camera has read; 0 if the last read wasn't the camera's. */
  scannedSides: number;
  fill: Pick<PhotoFill, 'photos' | 'status'>;
  values: FormValues;
}

/** Undefined when the card's other side carries nothing that is missing. */
function flipTextOf({ cc_csc, cc_name }: FormValues): MessageId | undefined {
  if (cc_csc) return cc_name ? undefined : text.flipForName;
  return cc_name ? text.flipForCode : text.flipForBoth;
}

/** At most one thing that the user may do next to fill more of the form from the card. */
export function cardWarningOf({ scannedSides, fill, values }: CardRead): CardWarning | undefined {
  const flip = flipTextOf(values);
  if (scannedSides === 1 && flip) return { message: flip, action: text.scanBack, mode: 'scan-back' };
  const { photos, status } = fill;
  if (status.kind !== 'settled') return undefined;
  if (status.refusal === 'not_image')
    return { message: text.unsupportedFile, action: text.chooseAnother, mode: 'replace' };
  if (!status.isFilled || photos.length !== 1) return undefined;
  if (!values['cc_number']) return { message: text.numberOnBack, action: text.addBack, mode: 'add' };
  return flip && { message: flip, action: text.addBack, mode: 'add' };
}
