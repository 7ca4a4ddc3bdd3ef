const messages = {
  timeout: '网络太慢，没有等到回复，请稍后再试',
  offline: '网络连接不上，请检查信号后再试',
  /** The phone was offline from the start: the request never left it. */
  unsent: '网络连接不上，请检查信号后再试',
  /** The gateway rejected the request without passing it on. */
  busy: '系统繁忙，请稍后再试',
  /** The request or its response got lost behind the gateway: the backend may have done the work, or half of it. */
  lostByGateway: '系统繁忙，请稍后再试',
  /** The backend itself failed: half of the work may be done. */
  backendFailed: '系统繁忙，请稍后再试',
}

/** The backend sent no response to a request: no connection, a timeout, or an error of the gateway. */
export class NoResponse extends Error {
  constructor(
    readonly reason: keyof typeof messages,
    cause?: unknown,
  ) {
    super(messages[reason], { cause })
    this.name = 'NoResponse'
  }
}
