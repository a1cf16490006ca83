import { useMemo } from 'react';
import { useClient } from '../useClient.tsx';

/** For the setting of whether the user's data may train models. */
export function useTrainingSetting() {
  const { refreshTrainingSetting, setTrainingAllowed, noteSettingShown } = useClient().dataSharing;
  return useMemo(
    () => ({ refreshTrainingSetting, setTrainingAllowed, noteSettingShown }),
    [refreshTrainingSetting, setTrainingAllowed, noteSettingShown],
  );
}

/** For the reset that the user gets in return. */
export function useResetLimitsOffer() {
  const { dataSharing } = useClient();
  return useMemo(() => {
    const { load, openResetLimitsDialog, noteBelowLimitPromptShown, noteResetLimitsDialogShown } =
      dataSharing;
    const { dismiss, allowTraining, noteResultShown, acknowledgeAllowed } = dataSharing;
    return {
      load,
      openResetLimitsDialog,
      noteBelowLimitPromptShown,
      noteResetLimitsDialogShown,
      dismiss,
      allowTraining,
      noteResultShown,
      acknowledgeAllowed,
    };
  }, [dataSharing]);
}
