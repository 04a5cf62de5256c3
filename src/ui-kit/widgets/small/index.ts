export { SettingsDescription } from './SettingsDescription.tsx';
export { SubHeaderLightbox } from './SubHeaderLightbox.tsx';
export { SwitchWithDescription } from './SwitchWithDescription.tsx';
export { TextWithIcon } from './TextWithIcon.tsx';
