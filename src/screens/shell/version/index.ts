export { BlockedVersionModal } from '#maintenance/update/screens/BlockedVersionModal.tsx';
export { BlockingModal } from '#maintenance/update/screens/BlockingModal.tsx';
export { mapActionsByType, notifyVersionUpdate } from './notify-version-update.ts';
export { versionControllerTxt } from './texts.ts';
