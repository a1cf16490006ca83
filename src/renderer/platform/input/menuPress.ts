const isMac = () => /mac/i.test(navigator.platform);

/** Whether a press of the pointer brings up a context menu, as Control with a click does on a Mac. */
export const isMenuPress = ({ button, ctrlKey }: Pick<MouseEvent, 'button' | 'ctrlKey'>): boolean =>
  button === 2 || (button === 0 && ctrlKey && isMac());
