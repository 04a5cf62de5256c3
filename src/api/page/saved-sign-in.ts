import { createBusClient } from '#bus/core.ts';
import { createWindowTransport } from '#bus/page/window.ts';
import { SAVED_SIGN_IN_BUS_CHANNEL } from '../saved-sign-in.ts';

/**
 * Gives the page access to the saved sign-in over the window transport.
 */
export const savedSignInBusClient = createBusClient(SAVED_SIGN_IN_BUS_CHANNEL, createWindowTransport());
