import { updateAppBusClient } from '#maintenance/update/page/client.ts';
import { tellSettingsProblem } from '#shared/page/settings/problem.ts';
import { Settings, updateSettings } from '#shared/page/settings/settings.ts';
import { isHost } from '#shared/utils/addresses.ts';
import { showAlert } from '#ui-kit/index.ts';
import { Refusal, tellCashier } from '../tell-cashier.ts';
import { testTxt } from '../texts/test-txt.ts';
import { sessionStore } from './session-state.ts';
import './test-panel.css';

/** What testers change of a register that is installed already. */
const Main = {
  async apiHostnameUpdate(hostname: string) {
    // The other service would be sent this shop's sign-in.
    if (sessionStore.state.kind !== 'signed-out') throw new Refusal(testTxt('sign-out-first'));
    if (!hostname || !isHost(hostname)) throw new Refusal(testTxt('no-host', { hostname }));
    await updateSettings('apiHostname', hostname);
    sessionStore.setState({ kind: 'signed-out', notice: await tellSettingsProblem() });
    showAlert({ type: 'success', duration: 5000, content: testTxt('host-is-used', { hostname }) });
  },

  /** `version` is a folder of the usual feed, or the address of another one. */
  async setUpdateUrl(version: string) {
    const { updateFeedUrl = '' } = Settings.get.settingsObject;
    const address = URL.canParse(version) ? version : `${updateFeedUrl.replace(/\/$/, '')}/${version || 'master'}`;
    if (!URL.canParse(address)) throw new Refusal(testTxt('no-feed'));
    await updateAppBusClient.setFeedUrl(address);
    if (!(await updateAppBusClient.quickUpdate())) throw new Refusal(testTxt('no-version'));
  },
};

const ACTIONS = { hostname: Main.apiHostnameUpdate, updateUrl: Main.setUpdateUrl };

/** Brings the page's panel to life, which opens by its keys. */
export function offerTestPanel() {
  Object.assign(globalThis, { Main });
  const panel = document.querySelector<HTMLDialogElement>('#testControls');
  for (const [id, act] of Object.entries(ACTIONS)) {
    const field = panel?.querySelector<HTMLInputElement>(`#${id}`);
    field?.form?.addEventListener('submit', () => void act(field.value.trim()).catch(tellCashier));
  }
  // The screens behind must not take a key for one of their own.
  panel?.addEventListener('keydown', (event) => event.stopPropagation());
  document.addEventListener('keydown', ({ code, ctrlKey, shiftKey }) => {
    if (code === 'KeyT' && ctrlKey && shiftKey && !panel?.open) panel?.showModal();
  });
}
