/*
 * Appends the configured country to the page and logs that settings arrived.
 */
import { settingsBusClient } from '#bus/page/clients.ts';

document.body.append((await settingsBusClient.getSettings()).country);
console.info('Страница получила настройки');
