import { analyticsClient } from '#api/page/clients.ts';
import { createPosStateSender, type RegisterState } from '#api/register-state.ts';
import { type FeatureFlagsState, getFeatureFlagsState } from '#maintenance/flags/state.ts';
import { runInBackground } from '#shared/logger/logger.ts';
import { getCurrentAppLanguage } from '#shared/texts/texts.ts';

const send = (state: RegisterState) => analyticsClient.post('pos_state', state);
const sendChanged = createPosStateSender(send);

/** Tells the service how this register is set: each time that it is asked to, and for new flags when they have changed. */
export function sendPosState(flags?: FeatureFlagsState) {
  const state = { language: getCurrentAppLanguage(), featureFlags: flags ?? getFeatureFlagsState() };
  runInBackground(flags ? sendChanged(state) : send(state), 'Состояние кассы не отправлено');
}
