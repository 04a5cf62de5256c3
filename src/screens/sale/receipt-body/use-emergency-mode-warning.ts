/*
 * Tells a component whether to show the emergency mode warning and gives it the handler that
 * switches the mode off. The flag is read from the local settings once, on the first render; after
 * that only the handler changes it.
 */
import { useState } from 'react';
import { auditCashierActionsWithoutProperties } from '#api/page/clients.ts';
import { deactivateEmergencyMode } from '#fiscal/page/calls.ts';
import { logger } from '#shared/logger/logger.ts';
import { applicationContextService } from '#shared/page/application-context.ts';
import { showAlert } from '#ui-kit/index.ts';
import { demandTxt } from '../texts/demand-txt.ts';

/**
 * Both calls start together. A rejection of either lands in the catch, where it is logged and told
 * in an alert, which is why the handler can leave the promise unawaited.
 */
async function leaveEmergencyMode() {
  try {
    await Promise.all([
      applicationContextService.ac?.settingsManager.updateEmergencyModeEnabled(false),
      deactivateEmergencyMode(),
    ]);
  } catch (failure) {
    logger.error('ККТ не вышла из аварийного режима', failure);
    showAlert({ content: demandTxt('receipt-body.emergency-mode-error') });
  }
}

/** In emergency mode the register takes marking codes unchecked. */
export function useEmergencyModeWarning() {
  const [isVisible, setVisible] = useState(
    () => applicationContextService.ac?.localSettings.fr?.enableEmergencyMode ?? false,
  );
  return {
    isVisible,
    handleDisableEmergencyMode() {
      void leaveEmergencyMode();
      auditCashierActionsWithoutProperties('DEACTIVATE_EMERGENCY_MODE');
      setVisible(false);
    },
  };
}
