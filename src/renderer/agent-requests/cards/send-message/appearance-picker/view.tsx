export { AppearancePickerEntry as default } from '../../../appearance/AppearancePickerCard.tsx';
