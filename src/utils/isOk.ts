/** The usual test of a gateway reply. Where only the text "10000" counts, compare with `ReturnCode.OK`. */
export const isOk = (reply: { code?: string | number } | null | undefined | false): boolean => !!reply && Number(reply.code) === 10000
