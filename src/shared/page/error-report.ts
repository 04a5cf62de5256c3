type Report = (error: unknown) => void;

/** Hands errors on to the error reporting, which lies in a higher room and connects itself. */
export class ErrorReportService {
  #report: Report = () => {};

  connect(reportException: Report) {
    this.#report = reportException;
  }

  captureException(error: unknown) {
    this.#report(error);
  }
}

export const errorReportService = new ErrorReportService();
