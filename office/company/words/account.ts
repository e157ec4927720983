/** The account and the materials: English, German. */
export default `
Job Type|Auftragsart
Job Type Creator|Auftragsart berechnen
Receipt|Quittung
Ex Tax|Netto
Inc Tax|Brutto
Show Ex Tax|Netto anzeigen
Show Inc Tax|Brutto anzeigen
Show One Invoice Line|Als eine Position anzeigen
Show All Invoice Lines|Alle Positionen anzeigen
Show All|Alle anzeigen
Payment Portal|Zahlungsportal
Auto Calc|Aus Antworten
Charges|Positionen
Costs|Kosten
Qty|Menge
Rate|Satz
Tax|Steuer
Total Charges|Summe
Amount Paid|Bezahlt
Total Due|Zu zahlen
No price yet|Noch ohne Preis
Some prices are missing|Es fehlen noch Preise
No Charges|Keine Positionen
No Charges Listed|Keine Positionen
No Charges For Date|Keine Positionen am
No Charges match the current search criteria|Es gibt keine passenden Positionen
No Costs|Keine Kosten
No Costs match the current search criteria|Es gibt keine passenden Kosten
Edit Charge|Position bearbeiten
Edit Cost|Kosten bearbeiten
Rate Tax|Steuer im Satz
Net Value|Nettobetrag
Gross Value|Bruttobetrag
Tax Code|Steuerschlüssel
Billing Details|Rechnungsdaten
Card Details|Kartendaten
Card Name|Karteninhaber
Card Number|Kartennummer
Expiry (MM)|Gültig bis (MM)
Expiry (YY)|Gültig bis (JJ)
Enter Receipt Details|Quittung erfassen
Crew Member|Mitarbeiter
Received From|Erhalten von
Amount|Betrag
Refresh Job?|Auftrag aktualisieren?
Are you sure you want to refresh this job with Brantlow?|Möchten Sie diesen Auftrag mit Brantlow abgleichen?
You have charge lines that need to be updated. Do you wish to update these with Brantlow now?|Einige Positionen haben noch keinen Preis. Jetzt mit Brantlow abgleichen?
Job Sync Complete|Auftrag abgeglichen
The job has been synced back to Brantlow.|Der Auftrag wurde mit Brantlow abgeglichen.
An error has occurred. Please try again later.|Ein Fehler ist aufgetreten. Bitte versuchen Sie es später noch einmal.
All Days|Alle Tage
All Diaries|Alle Termine
All Types|Alle Arten
Calc|Preise
Rates|holen
Charges refreshed|Preise aktualisiert
Est|Plan
Out|Offen
Used|Verbr.
Return|Zurück
Taken Out|Mitgenommen
Returned|Zurückgegeben
Price|Preis
(ex Tax)|(netto)
Add Materials|Material hinzufügen
Select Action|Termin wählen
No Materials|Kein Material
No materials match the current search criteria|Es gibt kein passendes Material
Please select a material first|Bitte wählen Sie zuerst ein Material
`;
