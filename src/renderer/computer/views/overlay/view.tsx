export { ComputerOverlay as default } from '../../screen/ComputerOverlay.tsx';
