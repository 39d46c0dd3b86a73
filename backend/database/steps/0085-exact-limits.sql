-- What is weighed has limits such as 20.5 kg: they are thousandths of a base unit, as the stock is.
update goods set threshold_max = threshold_max * 1000, threshold_min = threshold_min * 1000
where threshold_max <> 0 or threshold_min <> 0;
