export {
  $echequeTarget,
  $noEchequeError,
  type EchequeTarget,
  reset as resetEcheque,
  setCounterParty,
  showError as showEchequeError,
} from '#payments/model/echeque.ts';
