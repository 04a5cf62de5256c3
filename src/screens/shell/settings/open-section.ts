import { createEvent, createStore } from 'effector';

/** Shows this section when the settings page is open, or opens next. */
export const openSettingsSection = createEvent<string>();

export const $settingsSection = createStore('').on(openSettingsSection, (_, id) => id);
