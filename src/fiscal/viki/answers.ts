/** The register's facts as the service tells them; it answers only those that were asked for. */
export interface VikiFacts {
  /** Begins with "yyyy-MM-ddTHH:mm:ss". */
  date_time_of_open_shift?: string;
  current_shift?: number;
  reg_number?: string;
  /** Of the fiscal storage itself. */
  fs_number?: string;
  last_receipt_data?: {
    /** Over receipts, or over all fiscal documents: see `lastDocumentNumber`. */
    document_number?: number;
    fs_number?: number | string;
    fiscal_sign?: string;
    receipt_number?: number;
  };
  shift_counters?: {
    receipts_counter?: {
      counters?: Partial<Record<'sales' | 'refunds' | 'outflow' | 'outflow_refunds', number>>;
    };
  };
  printer_state?: { current_state?: { shift_opened?: boolean } };
  /** The mask of registered tax systems. The name is not checked against a real printer. */
  info_kkt?: number;
  common_amounts?: unknown;
}
export type VikiFactName = keyof VikiFacts;

export interface VikiPrinter {
  plant_number: string;
  /** `latin` is the model's code, `cyrilic` its name for people. */
  model: { latin: string; cyrilic: string };
}

export interface CheckCodeMarkBody {
  code_mark: string;
  document_type: 'REFUND' | 'SALE';
  quantity: number;
  measure: string;
  /** The pack quantity of a partly sold pack. */
  partial_content?: number;
}

export interface CheckCodeMarkAnswer {
  check_code_mark_status?: { fs_check_code_mark_failure_reason?: number; fs_check_code_mark_status?: number };
}

export interface PurchaseAnswer {
  fiscal_data?: { date: string; shift: number; fd?: number; fpd?: string; doc_in_shift: number };
}
