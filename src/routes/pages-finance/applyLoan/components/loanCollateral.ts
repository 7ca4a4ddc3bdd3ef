// Converts everything that can secure a loan to one type: warehouse receipts, planting orders, and grain in transit.
import type { CollateralReceipt, CreditReceipt, getEffectiveShippingContractList, PledgedContract, ShippingPledge } from '@/api/finance'
import { add, mul, sumIfAllKnown } from '@/utils/decimal'

export type Collateral = CollateralReceipt & { [Key in keyof Omit<ShippingPledge, 'pledgeId'>]?: ShippingPledge[Key] | null }

type Contracts = NonNullable<Awaited<ReturnType<typeof getEffectiveShippingContractList>>['data']>

/** A shipping contract lists several lots of grain ("pledges"). Fields that a lot lacks are taken from its contract. */
export const toShippedCollateral = (contracts: Contracts): Collateral[] =>
  contracts.flatMap((contract) =>
    (contract.finShippingContractPledgeOptionList ?? []).map((pledge) => {
      const contractNo = pledge.contractNo ?? contract.contractNo
      return {
        id: pledge.pledgeId,
        contractId: pledge.contractId,
        consignorId: pledge.consignorId ?? contract.consignorId ?? '',
        contractNo,
        agreementSn: contractNo,
        pledgeConfirmNo: pledge.pledgeConfirmNo,
        sn: pledge.pledgeConfirmNo,
        pledgeLevel: pledge.pledgeLevel,
        title: pledge.title,
        grainVarietyName: pledge.varietyName,
        amount: pledge.shipmentQuantity,
        amountUnit: '吨',
        actualEstimateValue: pledge.selectedContractValue ?? pledge.pledgeTotalAmount,
        pledgeTotalAmount: pledge.pledgeTotalAmount,
        billingDate: pledge.contractSignDate,
      }
    }),
  )

const toNumberOrNull = (value?: number | null) => (value === undefined || value === null ? null : Number(value))

export const toPledgedContract = (collateral: Collateral): PledgedContract => ({
  contractId: collateral.contractId ?? null,
  contractNo: collateral.contractNo ?? null,
  pledgeId: collateral.id ?? null,
  pledgeConfirmNo: collateral.pledgeConfirmNo ?? collateral.sn ?? null,
  pledgeLevel: collateral.pledgeLevel ?? null,
  selectedContractValue: toNumberOrNull(collateral.actualEstimateValue),
  title: collateral.title ?? null,
  varietyName: collateral.grainVarietyName ?? collateral.varietyName ?? null,
  shipmentQuantity: toNumberOrNull(collateral.amount),
  pledgeTotalAmount: toNumberOrNull(collateral.pledgeTotalAmount),
  contractSignDate: collateral.billingDate ?? collateral.contractSignDate ?? null,
})

export const toCreditCollateral = ({ sn, varietyName, amount, amountUnit, assessPrice, billingDate }: CreditReceipt): Collateral => ({
  id: sn,
  sn,
  grainVarietyName: varietyName,
  amount,
  amountUnit,
  billingDate,
  actualEstimateValue: mul(assessPrice, amount),
})

/** Adds up the quantity and value of the grain that secures a credit line: in total, and only the pledged part. */
export function getCreditTotals(receipts: CreditReceipt[]) {
  return {
    unit: receipts[0]?.amountUnit ?? '',
    amount: add(...receipts.map(({ amount }) => amount)),
    value: sumIfAllKnown(receipts.map(({ amount, assessPrice }) => mul(assessPrice, amount))),
    pledgedAmount: add(...receipts.map(({ pledgeAmount }) => pledgeAmount)),
    // A receipt that isn't pledged has no `pledgeAmount`, and counts as 0.
    pledgedValue: sumIfAllKnown(receipts.map(({ pledgeAmount = 0, assessPrice }) => mul(assessPrice, pledgeAmount))),
  }
}
