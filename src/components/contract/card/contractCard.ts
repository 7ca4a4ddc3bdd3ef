// The content of a contract's card, and functions that several kinds of contracts share.
import type { ProtectionRecord } from '@/api/optionQuote'
import type { OrderContract } from '@/api/summerOrder'
import { getAdvanceList } from '@/api/settlement'
import type { SubsidyRequest } from '@/flows/contractSign'
import type { useOrderActions } from '@/flows/useOrderActions'
import { navigateTo, useIsCurrentPage } from '@/navigation'
import { contractStatus } from '@/components/contract/contractStatus'
import { ContractKind } from '@/utils/enums'
import { toast, withSpinner } from '@/utils/feedback'
import { date, number, readMoment } from '@/utils/format'
import { recordToShow } from '@/utils/replies'

/** An entry of the seller's list of contracts. */
export interface ContractListItem extends OrderContract {
  /** The server's time, with which deadlines are compared. */
  systemTime?: string
  /** End of today's trading, such as "2026-12-23T15:00". */
  lastTradeTime?: string
  deliveryDeadlineStr?: string
}

type AddOnRecord = NonNullable<OrderContract['summerOrderIncreasesApiDTOList']>[number]

/** A price protection or a Plumyr add-on that was bought for a contract, with texts for the screen. */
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
  onClick: () => unknown
  /** Whether the contract can't continue until the seller uses this button. */
  isSellersTurn?: boolean
}

/** A small card below the contract: a suggestion to buy an add-on, or an add-on that was bought. */
export interface AddOnCard {
  key: string
  title: string
  iconUrl?: string
  text?: string
  /** Whether the offer on this card ends today. The card then comes first. */
  endsToday?: boolean
  rows?: CardRow[]
  open?: () => unknown
  buttons: CardButton[]
}

export interface ContractCard {
  status?: string
  /** Opens the contract's details. */
  open?: () => unknown
  /** Title of the card. Default: a picture with the name of the contract's kind. */
  title?: string
  rows: CardRow[]
  addOnCards?: AddOnCard[]
  buttons?: CardButton[]
  /** An offer to buy Plumyr before `tradingEnd`, which is in milliseconds by the phone's clock. */
  offer?: { tradingEnd?: number; open: () => unknown }
}

/** Actions that the page with the cards provides for their buttons. */
export interface CardActions extends ReturnType<typeof useOrderActions> {
  /** Asks the seller whether to use a subsidy, then starts the signature. */
  askSubsidy: (request: SubsidyRequest) => unknown
  /** Asks the seller whether to settle a second pricing or to extend it. */
  askToSettleOrExtend: (contract: ContractListItem) => unknown
}

/** Creates the card of one kind of contract. Each kind has its own file. */
export type ContractCardBuilder = (contract: ContractListItem, actions: CardActions) => ContractCard

// ---- texts and figures ----

export const getStatusName = ({ showStatus }: ContractListItem): string => contractStatus[showStatus ?? ''] ?? ''

/** Whether the code is one of `expectedCodes`. The backend sends codes as numbers or as texts. */
export const isOneOf = (code: CardValue, ...expectedCodes: number[]): boolean => !!code && expectedCodes.includes(Number(code))

/** Formats a value; a missing one becomes an empty text. */
export const formatIfPresent = (format: (value: string | number) => string | number, value: CardValue) =>
  value === undefined || value === null || value === '' ? '' : format(value)

/** Removes `false` and `undefined`, so that a list can contain entries such as `isOpen && button`. */
export const withoutFalsy = <T>(...entries: (T | false | undefined)[]): T[] => entries.filter((entry) => !!entry) as T[]

// ---- add-ons of a contract ----

/** Returns the add-ons that were bought for a contract, with texts for their states and deadlines. */
export const getAddOns = (
  { summerOrderIncreasesApiDTOList }: ContractListItem,
  statusNames: Record<string | number, string | undefined>,
): AddOn[] =>
  (summerOrderIncreasesApiDTOList ?? []).map((record) => ({
    ...record,
    statusDesc: statusNames[record.status] ?? '',
    deadlineStr: date(record.deadline, 'YYYY.MM.DD'),
  }))

/** Creates the button for paying a missing deposit. Until the deposit is paid, the seller can't buy an add-on. */
export const createDepositButton = ({ type, orderId, showStatus, pendingPaymentDepositAmount: missingDeposit }: ContractListItem) =>
  isOneOf(showStatus, 2, 3) &&
  Number(missingDeposit) > 0 && {
    name: '缴保证金',
    onClick: () =>
      navigateTo(`/pages-summer-order/order-sign/sign/${type === ContractKind.summerFutures ? 'sign-result-futures' : 'sign-result'}`, {
        contractId: orderId,
        wantsAddOn: 1,
      }),
  }

/** Creates a row with the part of a price protection's cost that a subsidy paid, if there is one. */
export const createSubsidyRows = ({ orderScoreDeduction: value }: ProtectionRecord): CardRow[] =>
  Number(value) ? [{ label: '定价成本补贴', value: number(value), unit: '元' }] : []

/** A pricing in progress can be revoked until its deadline, by the server's clock. */
export function canRevokePricing({ systemTime }: Pick<ContractListItem, 'systemTime'>, { status, deadline }: ProtectionRecord): boolean {
  return isOneOf(status, 5) && !!systemTime && !!deadline && readMoment(systemTime) < readMoment(deadline)
}

export const canChangePrice = ({ modificationCount }: ProtectionRecord): boolean => (modificationCount ?? 0) < 2

export const createRevokeButton = (
  record: ProtectionRecord,
  revokeQuestion: string,
  { revokePricing }: Pick<CardActions, 'revokePricing'>,
  isAllowed?: () => Promise<boolean>,
): CardButton => ({
  name: '撤销',
  onClick: async () => {
    if (!isAllowed || (await isAllowed())) await revokePricing(record, revokeQuestion)
  },
})

export const createCancelButton = (contract: ContractListItem, { cancelOrder }: CardActions): CardButton => ({
  name: '取消签署',
  onClick: () => cancelOrder(contract),
})

// ---- buttons whose page depends on existing records ----

/** Fetches data and passes it to `open`, unless the user has left the page. */
export async function fetchThenOpen<T>(fetchData: () => Promise<T>, open: (data: T) => unknown): Promise<void> {
  const isCurrentPage = useIsCurrentPage()
  const data = await withSpinner(fetchData)
  if (isCurrentPage()) await open(data)
}

const noAdvanceReasons: Record<number, string | undefined> = {
  1: '已回的粮食可以结算了，请直接结算',
  2: '已回的粮食已提交结算，请点“结算进度”查看',
}

/** Creates the button for advance payments. It opens the contract's advances, or the application for the first one. */
export function createAdvancePaymentButton(contract: ContractListItem, onlyBeforeSettlement = false): CardButton {
  const { contractNumber, storageLocation, templatecode = '', grainAttribute = '', deliveredQuantity, showSettlementButton } = contract
  const query = { contractNumber, storageLocation, templatecode, grainAttribute }
  const isSettling = onlyBeforeSettlement && isOneOf(showSettlementButton, 1, 2)
  const fetchAdvances = async () => recordToShow(await getAdvanceList({ status: '', associatedFuturesContractNumber: contractNumber }))
  return {
    name: '预付款',
    onClick: () =>
      fetchThenOpen(fetchAdvances, (advances) => {
        if (advances?.list?.length) return navigateTo('/pages-settlement/settle-3/advance/list', query)
        if (!isOneOf(contract.showAdvanceButton, 1) || isSettling) {
          if (!deliveredQuantity) return toast('您还没有回粮，请回粮后再申请预付款')
          return toast(noAdvanceReasons[Number(showSettlementButton)] ?? '已回的粮食现在不能申请预付款')
        }
        return navigateTo('/pages-settlement/settle-3/advance/apply', query)
      }),
  }
}
