/** The account and the materials. */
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
Qty|Anz.
Rate|Satz
Tax|Steuer
Total Charges|Summe
Amount Paid|Bezahlt
Other Days (Inc Tax)|Andere Tage (brutto)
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
Refresh Job?|Auftrag abgleichen?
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
Est|Soll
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
Invoice|Rechnung
Charge|Position
Option|Variante
Payment|Zahlung
Please select a Cost Option first|Bitte wählen Sie zuerst eine Kostenvariante
You must select a cost option before adding costs.|Wählen Sie eine Kostenvariante, bevor Sie Kosten hinzufügen.
Please Select a Cost Option|Bitte Kostenvariante wählen
You must select an invoice before adding charges.|Wählen Sie eine Rechnung, bevor Sie Positionen hinzufügen.
Please Select an Invoice|Bitte Rechnung wählen
A charge for this item is already present. Do you wish to:|Dafür gibt es schon eine Position. Was möchten Sie tun?
Existing Charge|Vorhandene Position
Overwrite|Überschreiben
Add New Charge|Neue Position
A manual calculation is required. Rate is set to Zero for the user to complete.|Das muss von Hand berechnet werden. Der Satz steht auf null: Bitte tragen Sie ihn ein.
Manual Calculation Required|Bitte von Hand berechnen
Tax Rate|Steuersatz
Net Weight|Nettogewicht
Hours|Stunden
Service|Leistung
Origin Distance|Entfernung zur Beladestelle
Origin Port|Abgangshafen
Destination Distance|Entfernung zur Entladestelle
Destination Port|Zielhafen
Combine as Single Option|Zu einer Variante zusammenfassen
Notes from Brantlow|Hinweise von Brantlow
Customer|Kunde
Add Line 1|Adresse, Zeile 1
Add Line 2|Adresse, Zeile 2
Postcode|PLZ
Contact|Kontakt
Account Type|Kontoart
Order|Bestellung
Payment received from %1|Zahlung erhalten von %1
Other Comments:|Weitere Bemerkungen:
Credit Card Exp:|Karte gültig bis:
Crew Member:|Mitarbeiter:
Received From:|Erhalten von:
Payment Type:|Zahlungsart:
Amount:|Betrag:
Credit Card No:|Kartennummer:
Credit Card Name:|Karteninhaber:
An unknown error occurred. Please see the status screen for the error log|Ein unbekannter Fehler ist aufgetreten. Näheres steht auf der Seite „Status“.
You do not have permissions to Add Materials Required|Sie dürfen kein benötigtes Material hinzufügen
You do not have permissions to edit Materials Required|Sie dürfen das benötigte Material nicht bearbeiten
You are not allocated on any jobs for the day so adding materials is not allowed|Sie sind heute keinem Auftrag zugeteilt und können deshalb kein Material hinzufügen
Percentages Not Allowed for Non-Wrapping Materials|Prozente gibt es nur bei Wickelmaterial
You cannot edit Materials added via Inventory|Material, das aus dem Umzugsgut stammt, lässt sich hier nicht bearbeiten
ACTION CANCELLED|Abgebrochen
Error in Payment Portal|Fehler im Zahlungsportal
New Payment|Neue Zahlung
Payments|Zahlungen
`;
