// What a contract's card shows, and the rules that several kinds of contracts share.
import type { ProtectionRecord } from '@/api/optionQuote'
import type { OrderContract } from '@/api/summerOrder'
import { getAdvanceList } from '@/api/settlement'
import type { SubsidyRequest } from '@/flows/contractSign'
import type { useOrderActions } from '@/flows/useOrderActions'
import { navigateTo, useIsOnTop } from '@/navigation'
import { contractStatus } from '@/components/contract/contractStatus'
import { ContractKind } from '@/utils/enums'
import { toast, withSpinner } from '@/utils/feedback'
import { date, number, readMoment } from '@/utils/format'
import { recordToShow } from '@/utils/replies'

/** A contract with the server's time, which its deadlines are held against. */
export interface ListedContract extends OrderContract {
  systemTime?: string
  /** Today's, such as "2026-12-23T15:00". */
  lastTradeTime?: string
  deliveryDeadlineStr?: string
}

type AddOnRecord = NonNullable<OrderContract['summerOrderIncreasesApiDTOList']>[number]

/** A record that was bought on a contract, in words. */
export interface AddOn extends AddOnRecord {
  statusDesc: string
  deadlineStr: string
}

export type CardValue = string | number | null | undefined

export interface CardRow {
  label: string
  value: CardValue
  unit?: string
}

export interface CardButton {
  name: string
  act: () => unknown
  /** The seller's turn: nothing goes on without it. */
  waits?: boolean
}

/** A card on the strip under the contract: something to think of, or a record that was bought. */
export interface CardTip {
  key: string
  title: string
  /** In place of the written title, for those who see. */
  picture?: string
  text?: string
  /** Gone tomorrow, so it stands before all others. */
  today?: boolean
  rows?: CardRow[]
  open?: () => unknown
  buttons: CardButton[]
}

export interface ContractCard {
  status?: string
  /** Opens the contract's details. */
  open?: () => unknown
  /** In place of the picture that names the kind. */
  title?: string
  rows: CardRow[]
  tips?: CardTip[]
  buttons?: CardButton[]
  /** Something that can be had until this moment only, on the phone’s clock. */
  offer?: { until?: number; open: () => unknown }
}

/** What the page around the cards does for them. */
export interface CardActions extends ReturnType<typeof useOrderActions> {
  /** Asks whether a subsidy may be used, and then starts the signature. */
  askSubsidy: (request: SubsidyRequest) => unknown
  /** Settles a second pricing that could still be prolonged, if the seller wants to. */
  settleOrRenew: (contract: ListedContract) => unknown
}

/** One file for each kind of contract holds one of these. */
export type ContractCardBuilder = (contract: ListedContract, desk: CardActions) => ContractCard

// ---- words and figures ----

export const statusName = ({ showStatus }: ListedContract): string => contractStatus[showStatus ?? ''] ?? ''

/** Codes come as numbers or as text. */
export const isCode = (code: CardValue, ...wanted: number[]): boolean => !!code && wanted.includes(Number(code))

/** A figure by one of the formats for templates; what is missing stays empty. */
export const formatIfPresent = (format: (value: string | number) => string | number, value: CardValue) =>
  value === undefined || value === null || value === '' ? '' : format(value)

/** Buttons that stand there only in some states. */
export const withoutFalsy = <T>(...entries: (T | false | undefined)[]): T[] => entries.filter((entry) => !!entry) as T[]

// ---- what was bought on the contract ----

export const getAddOns = (
  { summerOrderIncreasesApiDTOList }: ListedContract,
  names: Record<string | number, string | undefined>,
): AddOn[] =>
  (summerOrderIncreasesApiDTOList ?? []).map((record) => ({
    ...record,
    statusDesc: names[record.status] ?? '',
    deadlineStr: date(record.deadline, 'YYYY.MM.DD'),
  }))

/** How much of the deposit is missing, and where it is paid: before that no add-on can be bought. */
export const depositButton = ({ type, orderId, showStatus, pendingPaymentDepositAmount: owed }: ListedContract) =>
  isCode(showStatus, 2, 3) &&
  Number(owed) > 0 && {
    name: '缴保证金',
    act: () =>
      navigateTo(`/pages-summer-order/order-sign/sign/${type === ContractKind.summerFutures ? 'sign-result-futures' : 'sign-result'}`, {
        contractId: orderId,
        buys: 1,
      }),
  }

/** What a subsidy paid of the cost: it comes on top of the gain. */
export const subsidyRow = ({ orderScoreDeduction: value }: ProtectionRecord): CardRow[] =>
  Number(value) ? [{ label: '定价成本补贴', value: number(value), unit: '元' }] : []

/** A pricing under way can be taken back until its deadline, on the server's clock. */
export function canRevoke({ systemTime }: Pick<ListedContract, 'systemTime'>, { status, deadline }: ProtectionRecord): boolean {
  return isCode(status, 5) && !!systemTime && !!deadline && readMoment(systemTime) < readMoment(deadline)
}

export const canChange = ({ modificationCount }: ProtectionRecord): boolean => (modificationCount ?? 0) < 2

export const revokeButton = (
  record: ProtectionRecord,
  question: string,
  { revokePricing }: Pick<CardActions, 'revokePricing'>,
  mayI?: () => Promise<boolean>,
): CardButton => ({
  name: '撤销',
  act: async () => {
    if (!mayI || (await mayI())) await revokePricing(record, question)
  },
})

export const cancelButton = (contract: ListedContract, { cancelOrder }: CardActions): CardButton => ({
  name: '取消签署',
  act: () => cancelOrder(contract),
})

// ---- where a button leads may depend on what is there already ----

/** Asks the backend, and goes on unless the seller has left the page meanwhile. */
export async function fetchThenOpen<T>(ask: () => Promise<T>, go: (found: T) => unknown): Promise<void> {
  const isOnTop = useIsOnTop()
  const found = await withSpinner(ask)
  if (isOnTop()) await go(found)
}

const noAdvance: Record<number, string | undefined> = { 1: '已回的粮食可以结算了，请直接结算', 2: '正在结算，请点“结算进度”查看' }

/** The advances of a contract, or else the application for the first one. */
export function advanceButton(contract: ListedContract, untilSettlement = false): CardButton {
  const { contractNumber, storageLocation, templatecode = '', grainAttribute = '', deliveredQuantity, showSettlementButton } = contract
  const query = { contractNumber, storageLocation, templatecode, grainAttribute }
  const settling = untilSettlement && isCode(showSettlementButton, 1, 2)
  const ask = async () => recordToShow(await getAdvanceList({ status: '', associatedFuturesContractNumber: contractNumber }))
  return {
    name: '预付款',
    act: () =>
      fetchThenOpen(ask, (advances) => {
        if (advances?.list?.length) return navigateTo('/pages-settlement/settle-3/advance/list', query)
        if (!isCode(contract.showAdvanceButton, 1) || settling) {
          if (!deliveredQuantity) return toast('您还没有回粮，请回粮后再申请预付款')
          return toast(noAdvance[Number(showSettlementButton)] ?? '已回的粮食现在不能申请预付款')
        }
        return navigateTo('/pages-settlement/settle-3/advance/apply', query)
      }),
  }
}
